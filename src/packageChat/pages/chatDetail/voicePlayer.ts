import { onScopeDispose, ref } from 'vue'
import { onSessionStart } from '@/core/sessionLife'
import { markedMessages, markMessage } from '@/features/chats/markedMessages'
import type { ChatMessage } from '@/features/chats/messages'
import { showToast } from '@/platform/feedback'
import { onPageHide } from '@/platform/pages'
import { playRecording } from '@/platform/sound'

/** The ids of heard messages, for every chat that is open. */
const played = ref(markedMessages('chatAudioPlayedIds'))
onSessionStart(() => (played.value = markedMessages('chatAudioPlayedIds')))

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
      markMessage('chatAudioPlayedIds', id)
      played.value = markedMessages('chatAudioPlayedIds')
    },
  }
}

export type VoicePlayer = ReturnType<typeof useVoicePlayer>
