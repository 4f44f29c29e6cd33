import { expect, test } from 'vitest'
import { applyPublishPrefill, clearPrefillLocks, hasPrefillLock, savePublishPrefill } from './prefill'

const lists = () => ({ thumbnails: ['old'], images: [], videos: [], landingPages: [], title: '' })

test.each([
  ['image', 'corporateInvestment', { thumbnails: ['a'], images: ['a'], landingPages: ['a'] }],
  ['video', 'corporateInvestment', { videos: ['a'] }],
  // Its cover is chosen by hand.
  ['image', 'videoNews', {}],
  ['image', 'unknown', {}],
])('an %s of the AI fills the lists of %s', (mediaType, page, filled) => {
  savePublishPrefill({ url: 'a', mediaType })
  const values = lists()
  applyPublishPrefill(values, page)
  expect(values).toEqual({ ...lists(), ...filled })
  expect(Object.keys(values).filter(field => hasPrefillLock(page, field))).toEqual(Object.keys(filled))

  // The next form gets nothing, and what it clears stays clear.
  clearPrefillLocks(page)
  const next = lists()
  applyPublishPrefill(next, page)
  expect([next, hasPrefillLock(page, 'images')]).toEqual([lists(), false])
})
