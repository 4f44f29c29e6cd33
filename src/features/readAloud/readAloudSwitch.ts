import { storage } from '@/platform/storage'

const KEY = 'longConversation_tts_top_enabled'

/** Whether answers of the AI are read to the user as they come; yes unless they have turned it off. */
export const readTtsTopEnabled = (): boolean => ![false, 0, '0'].includes(storage.get(KEY) as boolean)
export const writeTtsTopEnabled = (isOn: boolean): unknown => storage.set(KEY, isOn)
