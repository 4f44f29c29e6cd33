import { shallowReactive, watch } from 'vue'
import { onSessionEnd } from '@/core/session'
import { imService } from '@/im/service'
import type { ChatMessage } from './messages'

/** One's own messages that the service does not have yet, by conversation. They outlive the page. */
const boxes = shallowReactive(new Map<string, ChatMessage[]>())
onSessionEnd(() => boxes.clear())

export const waitingIn = (conversationID: string): readonly ChatMessage[] => boxes.get(conversationID) ?? []

export function putInOutbox(conversationID: string, message: ChatMessage): void {
  boxes.set(conversationID, [...waitingIn(conversationID).filter(({ id }) => id !== message.id), message])
}

export function takeFromOutbox(conversationID: string, id: string): void {
  boxes.set(
    conversationID,
    waitingIn(conversationID).filter(message => message.id !== id),
  )
}

/** Resolves when there is a connection to the chat service; at once when there is one. */
export const whenConnected = (): Promise<void> =>
  new Promise(resolve => {
    const stop = watch(
      () => imService.isReady,
      isReady => {
        if (!isReady) return
        resolve()
        // On the first look the watcher does not have its handle yet.
        queueMicrotask(() => stop())
      },
      { immediate: true },
    )
  })
