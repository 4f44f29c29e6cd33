import { beforeEach, expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import {
  claimNewUserGuideOnce,
  completeNewUserGuide,
  isNewUserGuideStage,
  setNewUserGuideStage,
  startNewUserGuide,
} from './newUserGuide'
import { clearSessionStorage } from './sessionLife'

beforeEach(() => localStorage.clear())

const newAccount = { data: { isFirstLogin: true } }
const knownAccount = { isFirstLogin: false }

test('a new account always gets the tour, a known one only on a fresh installation', () => {
  expect(startNewUserGuide(knownAccount)).toBe(true)
  expect(isNewUserGuideStage('conversation')).toBe(true)

  // The tour of the earlier user does not wait for the next one.
  expect(startNewUserGuide(knownAccount)).toBe(false)
  expect(isNewUserGuideStage('conversation')).toBe(false)

  completeNewUserGuide()
  expect(startNewUserGuide(newAccount)).toBe(true)
})

test('a sign-out ends the tour and remembers that it was completed', () => {
  startNewUserGuide(newAccount)
  setNewUserGuideStage('home')
  expect(isNewUserGuideStage('home')).toBe(true)
  clearSessionStorage()
  expect(isNewUserGuideStage('home')).toBe(false)
  setNewUserGuideStage('work')
  expect(storage.keys()).toEqual(['quorvaneNewUserGuideInstallLoggedIn_v1'])

  completeNewUserGuide()
  storage.remove('quorvaneNewUserGuideInstallLoggedIn_v1')
  clearSessionStorage()
  expect(startNewUserGuide(knownAccount)).toBe(false)
})

test('the reminder is claimed once', () => {
  expect([claimNewUserGuideOnce(), claimNewUserGuideOnce()]).toEqual([true, false])
})
