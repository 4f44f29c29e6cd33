import { onScopeDispose, ref } from 'vue'
import { onSessionEnd } from '@/core/session'
import type { ChatMessage } from '@/features/chats/messages'
import { showToast } from '@/platform/feedback'
import { onPageHide } from '@/platform/pages'
import { playRecording } from '@/platform/sound'
import { storage } from '@/platform/storage'

const PLAYED_KEY = 'chatAudioPlayedIds'
const REMEMBERED = 500

const remembered = () => {
  const stored = storage.get(PLAYED_KEY)
  return Array.isArray(stored) ? stored.map(String) : []
}
/** The ids of heard messages, for every chat that is open. */
const played = ref(remembered())
onSessionEnd(() => (played.value = []))

/** Plays voice messages, one at a time, and remembers which were heard. */
export function useVoicePlayer() {
  const playing = ref('')
  let stop = () => {}

  function end() {
    stop()
    stop = () => {}
    playing.value = ''
  }
  onPageHide(end)
  onScopeDispose(end)

  return {
    playing,
    isUnheard: ({ id, isSelf }: ChatMessage) => !isSelf && !played.value.includes(id),
    toggle({ id, content, isSelf }: ChatMessage) {
      const wasPlaying = playing.value === id
      end()
      if (wasPlaying) return
      if (!content) return showToast('语音文件不存在')
      playing.value = id
      stop = playRecording(content, isPlayed => {
        playing.value = ''
        if (!isPlayed) showToast('语音播放失败')
      })
      if (isSelf || played.value.includes(id)) return
      played.value = [...played.value, id].slice(-REMEMBERED)
      storage.set(PLAYED_KEY, played.value)
    },
  }
}
