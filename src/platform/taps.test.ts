import { expect, test } from 'vitest'
import { isMeant, type Sight } from './taps'

const [send, other] = [document.createElement('button'), document.createElement('button')]
/** A tap on "发送" at the time 0. */
const tapped: Sight = { clientX: 100, clientY: 100, time: 0, control: send, words: '发送', about: '1' }

test.each<[what: string, lying: Partial<Sight>, finger: Partial<Sight>, counts: boolean]>([
  ['the same thing', {}, { time: 80 }, true],
  ['what nobody can have seen', { control: other, time: 50 }, { time: 250 }, false],
  ['what slips there as the finger comes', { control: other, time: 500 }, { time: 500 }, false],
  ['a button that has come to say something else', { words: '停止', time: 50 }, { time: 250 }, false],
  ['a button that has come to mean something else', { about: '2', time: 50 }, { time: 250 }, false],
  ['what has lain there long enough', { control: other, time: 50 }, { time: 350 }, true],
  ['something farther away', { control: other, time: 50 }, { time: 250, clientY: 130 }, true],
  ['what never stands still', { words: '正在写', time: 1090 }, { time: 1100 }, true],
])('after a tap, the next one on %s', (_, lying, finger, counts) => {
  expect(isMeant(tapped, { ...tapped, ...lying }, { ...tapped, ...finger })).toBe(counts)
})
