import { reportImError } from '@/api/im'
import { isLoggedIn } from '@/core/session'

/** The words under which the server files what goes wrong with the chat service. */
const REPORTS = /* sent */ {
  reconnect: '重连',
  kickedOut: '被踢出的时候',
  sdk: '全局报错',
  login: '登录的时候',
  logout: '登出',
  text: '发送文字消息的时候',
  image: '发送图片消息的时候',
  customImage: '鸿蒙发送图片消息的时候',
  video: '发送视频消息的时候',
  audio: '发送语音消息的时候',
  file: '发送文件消息的时候',
  revoke: '撤回消息的时候',
  delete: '删除消息',
  friends: '获取好友列表',
  addFriend: '添加好友',
  search: '搜索用户',
  profiles: '获取用户资料',
} as const

export type Failure = keyof typeof REPORTS

/** An error's own text is no part of its JSON. */
const describe = (error: unknown): string =>
  error instanceof Error ? JSON.stringify({ ...error, message: error.message }) : JSON.stringify(error)

/** Tells the server what went wrong, while it listens to the user; nobody waits for it. */
export function reportFailure(id: string, what: Failure, error: unknown): void {
  if (isLoggedIn()) reportImError({ id, type: REPORTS[what], log: describe(error) }).catch(() => undefined)
}
