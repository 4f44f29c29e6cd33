export { ANALYTICS_EVENTS, type AnalyticsEvent } from './events'
export {
  LOGIN_DESTINATIONS,
  savePendingLoginDestination,
  trackLoginDestination,
  trackPendingLoginDestination,
  type LoginAttemptIds,
  type LoginDestination,
} from './loginDestination'
export { analyticsTracker } from './tracker'
