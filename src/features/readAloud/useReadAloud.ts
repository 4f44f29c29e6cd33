import { onScopeDispose, reactive } from 'vue'
import { fetchSpeech, SPEECH_RATE, streamSpeech } from '@/api/speech'
import { answerTextOf } from '@/features/conversation/messageText'
import type { Message } from '@/features/conversation/types'
import { showToast } from '@/platform/feedback'
import { isRecording, onRecording } from '@/platform/sound'
import { playFile, playSamples, wakeSpeaker } from '@/platform/speaker'
import { cleanTextForSpeech } from './cleanTextForSpeech'
import { readTtsTopEnabled, writeTtsTopEnabled } from './readAloudSwitch'
import { readVoiceSettings } from './voiceSettings'

/** Resolves when all has been heard, or nothing can be. */
async function speak(text: string, signal: AbortSignal): Promise<void> {
  const speech = { text, ...readVoiceSettings() }
  const isHeard = await playSamples(streamSpeech(speech, signal), SPEECH_RATE, signal)
  if (!isHeard && !signal.aborted) await playFile(await fetchSpeech(speech, signal), signal)
}

/** Reads answers to the user: new ones as soon as they are whole, if they want that, and any other at their word. */
export function useReadAloud(isShown: (message: Message) => boolean) {
  let reading = new AbortController()

  async function read({ id }: Message, text: string): Promise<void> {
    stop()
    const own = (reading = new AbortController())
    state.readId = id
    await speak(text, own.signal).catch(() => undefined)
    if (own === reading) state.readId = ''
  }
  function stop(): void {
    reading.abort()
    state.readId = ''
  }
  function turn(isOn: boolean): void {
    state.isOn = isOn
    writeTtsTopEnabled(isOn)
    if (!isOn) stop()
  }
  let isOpen = true
  onScopeDispose(() => {
    isOpen = false
    stop()
  })
  onScopeDispose(onRecording(stop))

  const state = reactive({
    isOn: readTtsTopEnabled(),
    /** The message that is being read. */
    readId: '',
    turn,
    /** Reads an answer, or what the user has picked of it. Asked for again, it ends. */
    read(message: Message, picked = '') {
      const text = cleanTextForSpeech(picked || answerTextOf(message))
      if (state.readId === message.id && !picked) stop()
      else if (isRecording()) showToast('录音时不能朗读')
      else if (text) void read(message, text)
      else showToast('暂无可朗读内容')
    },
    /** The user has asked something new. */
    onSend() {
      if (!state.isOn) return
      stop()
      void wakeSpeaker(SPEECH_RATE)
    },
    onEnd(message: Message) {
      // An answer may come when its page has gone, or while the user says the next thing.
      if (!isOpen || !state.isOn || state.readId || isRecording() || !isShown(message)) return
      const text = cleanTextForSpeech(answerTextOf(message))
      if (text) void read(message, text)
    },
  })
  return state
}
