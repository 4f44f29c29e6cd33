import { appHost } from '../shell'
import { browserPush } from './browserPush'
import { phonePush } from './phonePush'
import type { PushService } from './service'

export const pushService = (): PushService => (appHost() === 'app' ? phonePush : browserPush)
