import { onScopeDispose, reactive } from 'vue'
import { speechSocketUrl } from '@/core/config'
import { offerAppSettings } from '@/core/permissions'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { onPageHide } from '@/platform/pages'
import { buildWavFile, SAMPLE_RATE } from '@/platform/recorder'
import { SpeechInput, type SpeechEnd } from '@/realtime/speechInput'

/** A voice message as a WAV file. */
export interface VoiceRecording {
  buffer: ArrayBuffer
  durationMs: number
}

const REFUSAL = {
  title: '需要录音权限',
  text: '请在系统设置中允许应用访问麦克风（iOS 需进入本应用设置页打开「麦克风」）',
  byHand: '请前往系统设置中允许麦克风权限',
}

/**
 * Turns what the user says into text, one speech after the other. `isQuiet`: only what keeps that from happening is told.
 * `keepsAudio`: the sound is wanted too, and is recorded to its end whatever becomes of the text.
 */
export function useStreamingAsr({ isQuiet, keepsAudio }: { isQuiet?: boolean; keepsAudio?: boolean } = {}) {
  let speech: SpeechInput | undefined
  let sound: ArrayBuffer[] = []
  let outcome = Promise.resolve('')

  const asr = reactive({
    isRecording: false,
    /** The user has stopped, and the final text is awaited. */
    isFinalizing: false,
    /** What was understood so far, also when it broke off. */
    recognizedText: '',
    startASR,
    stopASR,
    clearASR,
    takeRecordedWav,
  })

  const say = (toast: Parameters<typeof showToast>[0]) => isQuiet || showToast(toast)

  function tellEnd(end: SpeechEnd, isUnderstood: boolean, problem = '未知错误') {
    const reason = translateText(problem)
    if (end === 'refused') void offerAppSettings(REFUSAL)
    else if (end === 'no recorder') showToast({ text: translateText('录音启动失败: {reason}', { reason }), duration: 3000 })
    else if (isUnderstood) say({ text: '识别完成', kind: 'success', duration: 1500 })
    else if (end === 'too short') say('说话时间太短')
    else if (end !== 'no connection') say('没有识别到内容')
    // The recording itself is sent.
    else if (!keepsAudio) showToast('识别连接异常')
  }

  function startASR() {
    if (!speechSocketUrl) return showToast('未配置语音识别地址')
    clearASR()
    asr.isRecording = true
    outcome = new Promise(resolve => {
      speech = new SpeechInput(speechSocketUrl, {
        onText: text => (asr.recognizedText = text.trim() || asr.recognizedText),
        onTrouble: message => say(message || '识别错误'),
        onAudio: keepsAudio ? pcm => sound.push(pcm) : undefined,
        onEnd(end, reason) {
          const text = asr.isFinalizing ? asr.recognizedText : ''
          asr.isRecording = asr.isFinalizing = false
          if (end !== 'cancelled') tellEnd(end, !!text || (end === 'over' && !!asr.recognizedText), reason)
          resolve(text)
        },
      })
    })
  }

  /** Answers the text, as soon as it is final; an empty one also when it broke off before the user had finished. */
  function stopASR(): Promise<string> {
    if (asr.isRecording) {
      asr.isRecording = false
      asr.isFinalizing = true
      say({ text: '处理中...', duration: 1500 })
      void speech?.finish()
    }
    return outcome
  }

  /** Ends it at once, without a word. */
  function breakOff() {
    asr.isRecording = asr.isFinalizing = false
    speech?.cancel()
  }

  /** The same, and drops what was said. */
  function clearASR() {
    breakOff()
    asr.recognizedText = ''
    sound = []
  }

  /** Ends the recording and hands it over to its last sound; nothing when there is none. */
  async function takeRecordedWav(): Promise<VoiceRecording | undefined> {
    await speech?.finish()
    const buffer = buildWavFile(sound)
    const samples = sound.reduce((sum, { byteLength }) => sum + byteLength / 2, 0)
    clearASR()
    return samples ? { buffer, durationMs: Math.round((samples / SAMPLE_RATE) * 1000) } : undefined
  }

  onPageHide(() => asr.isRecording && breakOff())
  onScopeDispose(clearASR)
  return asr
}
