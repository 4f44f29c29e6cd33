import { expect, test } from 'vitest'
import { timeOf } from './answer'

process.env.TZ = 'Asia/Shanghai'

test.each([
  ['2026-03-02 09:30:00', '2026-03-02T01:30:00Z'],
  ['2026/03/02 09:30:00', '2026-03-02T01:30:00Z'],
  ['2026-03-02', '2026-03-01T16:00:00Z'],
  ['2026-03-02T01:30:00Z', '2026-03-02T01:30:00Z'],
])('%s is a moment of the phone', (text, moment) => expect(timeOf(text)).toBe(Date.parse(moment)))

test.each(['soon', '', undefined, null, NaN])('%s names no moment', value => expect(timeOf(value)).toBe(0))
