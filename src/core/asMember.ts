import { showToast } from '@/platform/feedback'
import { isLoggedIn } from './session'

/** Runs what only members may do; anybody else is told so. */
export const asMember = (action: () => unknown): unknown => (isLoggedIn() ? action() : showToast('请先登录'))
