import { beforeEach, expect, test, vi } from 'vitest'
import { startRecording } from '@/platform/recorder'
import { FakeSocket } from './fakeSocket'
import { SpeechInput } from './speechInput'

vi.mock('@/platform/socket', async original => ({
  ...(await original<object>()),
  openSocket: (options: ConstructorParameters<typeof FakeSocket>[0]) => new FakeSocket(options),
}))
vi.mock('@/platform/recorder', () => ({ SAMPLE_RATE: 16_000, startRecording: vi.fn() }))

/** The microphone hears so many bytes. */
let hear: (bytes: number) => void
let stopRecorder = vi.fn<() => Promise<void>>()

beforeEach(() => {
  vi.useFakeTimers()
  FakeSocket.all.length = 0
  vi.mocked(startRecording).mockImplementation(async onChunk => {
    hear = bytes => onChunk(new ArrayBuffer(bytes))
    // The last chunk comes when the recorder is asked to stop.
    stopRecorder = vi.fn(async () => hear(7))
    return { stop: stopRecorder }
  })
})

async function speak(onAudio?: (pcm: ArrayBuffer) => void) {
  const told: unknown[] = []
  const speech = new SpeechInput('ws://speech', {
    onStart: () => told.push('start'),
    onText: text => told.push(text),
    onTrouble: message => told.push(message),
    onEnd: (end, reason) => told.push([end, reason]),
    onAudio,
  })
  await vi.advanceTimersByTimeAsync(0)
  return { speech, told }
}

const say = (event: string, more?: object) => FakeSocket.latest.receive({ event, ...more })
const sent = () => FakeSocket.latest.sent.map(({ event, bytes }) => event ?? bytes)

test('all that was said is sent in order, also what came before the service was ready and after the user stopped', async () => {
  const { speech, told } = await speak()
  hear(1)
  FakeSocket.latest.open()
  hear(2)
  say('asr.ready')
  hear(3)
  // Who pauses has not finished.
  say('asr.final', { raw: { result: { text: '明天' } } })
  vi.spyOn(FakeSocket.latest, 'bufferedAmount').mockReturnValueOnce(2_000_000)
  hear(4)
  await speech.finish()
  expect(sent()).toEqual(['asr.start', 1, 2, 3, 4, 7, 'asr.finish'])
  expect(FakeSocket.latest.options.headers).toHaveProperty('satoken')
  say('asr.final', { result: { text: '明天上午' } })
  say('asr.completed', { text: '明天上午' })
  expect(told).toEqual(['start', '明天', '明天上午', ['over', undefined]])
  expect(FakeSocket.latest.isOpen()).toBe(false)
})

test('who has finished before the service is reached is still understood', async () => {
  const { speech, told } = await speak()
  hear(1)
  await speech.finish()
  FakeSocket.latest.open()
  say('asr.ready')
  expect(sent()).toEqual(['asr.start', 1, 7, 'asr.finish'])
  say('asr.final', { text: '好的' })
  expect(told).toEqual(['start', '好的', ['over', undefined]])
})

test.each<[string, (speech: SpeechInput) => unknown, string]>([
  ['cancelled', speech => speech.cancel(), 'cancelled'],
  ['never connected', speech => (void speech.finish(), vi.advanceTimersByTime(5000)), 'no connection'],
  ['out of reach', () => FakeSocket.latest.end(), 'no connection'],
  ['ended by the service', () => (FakeSocket.latest.open(), say('asr.closed')), 'over'],
  [
    'answered by silence',
    async speech => {
      FakeSocket.latest.open()
      say('asr.ready')
      await speech.finish()
      vi.advanceTimersByTime(5000)
    },
    'over',
  ],
])('a recognition that is %s ends without text, and the microphone is off', async (_, happen, end) => {
  const { speech, told } = await speak()
  await happen(speech)
  expect(told.filter(entry => entry !== 'start')).toEqual([[end, undefined]])
  expect(stopRecorder).toHaveBeenCalled()
  expect(FakeSocket.latest.isOpen()).toBe(false)
})

test('whoever wants the sound gets all of it, whatever becomes of the service', async () => {
  let bytes = 0
  const { speech, told } = await speak(pcm => (bytes += pcm.byteLength))
  hear(1)
  FakeSocket.latest.open()
  say('asr.ready')
  FakeSocket.latest.end()
  hear(2)
  expect(told).toEqual(['start'])
  await speech.finish()
  expect(bytes).toBe(1 + 2 + 7)
  expect(told).toEqual(['start', ['no connection', undefined]])
})

test('without a microphone the service is left alone', async () => {
  vi.mocked(startRecording).mockReturnValueOnce(new Promise(() => undefined))
  const { speech, told } = await speak()
  await speech.finish()
  expect(told).toEqual([['too short', undefined]])
  vi.mocked(startRecording).mockResolvedValueOnce('refused')
  expect((await speak()).told).toEqual([['refused', undefined]])
  vi.mocked(startRecording).mockRejectedValueOnce(new Error('busy'))
  expect((await speak()).told).toEqual([['no recorder', 'busy']])
  expect(FakeSocket.all).toEqual([])
})
