import { onScopeDispose, reactive, type Ref } from 'vue'
import { speechSocketUrl } from '@/core/config'
import { offerAppSettings } from '@/core/permissions'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { onPageHide } from '@/platform/pages'
import { SpeechInput, type SpeechEnd, type SpeechEvents } from '@/realtime/speechInput'

export interface StreamingAsr {
  readonly isRecording: boolean
  /** The user has stopped, and the final text is awaited. */
  readonly isFinalizing: boolean
  startASR(): void
  /** Waits for the final text; true when something was understood. */
  stopASR(): Promise<boolean>
  /** Ends it at once, without a word. The text stays as it is. */
  clearASR(): void
}

const REFUSAL = {
  title: '需要录音权限',
  text: '请在系统设置中允许应用访问麦克风（iOS 需进入本应用设置页打开「麦克风」）',
  byHand: '请前往系统设置中允许麦克风权限',
}

/**
 * Writes what the user says into `text`, behind what stood there. `isQuiet`: only what keeps the user from speaking is told.
 * `onAudio` takes each piece of the recording.
 */
export function useStreamingAsr(
  text: Ref<string>,
  { isQuiet, onAudio }: { isQuiet?: boolean; onAudio?: SpeechEvents['onAudio'] } = {},
): StreamingAsr {
  let speech: SpeechInput | undefined
  let outcome = Promise.resolve(false)
  const asr = reactive({ isRecording: false, isFinalizing: false, startASR, stopASR, clearASR })

  const say = (toast: Parameters<typeof showToast>[0]) => isQuiet || showToast(toast)

  function tellEnd(end: SpeechEnd, isUnderstood: boolean, reason = translateText('未知错误')) {
    if (end === 'refused') void offerAppSettings(REFUSAL)
    else if (end === 'no recorder') showToast({ text: translateText('录音启动失败: {reason}', { reason }), duration: 3000 })
    else if (end !== 'recognised' && end !== 'silent') showToast('识别连接异常')
    else if (isUnderstood) say({ text: '识别完成', kind: 'success', duration: 1500 })
    else say(end === 'silent' ? '说话时间太短' : '没有识别到内容')
  }

  function startASR() {
    if (!speechSocketUrl) return showToast('未配置语音识别地址')
    clearASR()
    asr.isRecording = true
    const before = text.value.trim() && `${text.value} `
    let said = ''
    const write = (words: string) => {
      if (!words.trim()) return
      said = words
      text.value = before + said
    }
    outcome = new Promise(resolve => {
      speech = new SpeechInput(speechSocketUrl, {
        onPartial: write,
        onFinal: write,
        onTrouble: message => say(message || '识别错误'),
        onAudio,
        onEnd(end, reason) {
          const isUnderstood = end === 'recognised' && !!said
          const isCancelled = !asr.isRecording && !asr.isFinalizing
          if (!isCancelled) tellEnd(end, isUnderstood, reason)
          asr.isRecording = asr.isFinalizing = false
          resolve(isUnderstood)
        },
      })
    })
  }

  function stopASR() {
    if (asr.isRecording) {
      asr.isRecording = false
      asr.isFinalizing = true
      say({ text: '处理中...', duration: 1500 })
      void speech?.finish()
    }
    return outcome
  }

  function clearASR() {
    asr.isRecording = asr.isFinalizing = false
    speech?.cancel()
  }

  onPageHide(() => asr.isRecording && clearASR())
  onScopeDispose(clearASR)
  return asr
}
