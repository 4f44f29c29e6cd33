import { expect, test } from 'vitest'
import { useDraft } from './useDraft'

test('a draft keeps what the user has changed, and takes all else from the server', () => {
  const { values, follow, isChanged, keep } = useDraft({ bio: '', knowledge: '' })
  follow({ bio: '做陶瓷', knowledge: '旧的' })
  expect(isChanged()).toBe(false)
  values.bio = '做青瓷'
  follow({ bio: '做陶瓷', knowledge: '新的' })
  expect(values).toEqual({ bio: '做青瓷', knowledge: '新的' })
  expect(isChanged()).toBe(true)
  keep()
  follow({ bio: '做白瓷', knowledge: '新的' })
  expect(values.bio).toBe('做白瓷')
})
