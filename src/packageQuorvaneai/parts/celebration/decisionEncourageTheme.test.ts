import { expect, test } from 'vitest'
import { decisionEncourageTheme } from './decisionEncourageTheme'

test.each([
  ['投融资决策', 'investment'],
  ['investment', 'investment'],
  [' 市场 ', 'market'],
  ['某某公司的人事决策', 'hr'],
  ['决策', 'life'],
  ['信用决策', 'life'],
  ['其他', 'life'],
  ['', 'life'],
  [undefined, 'life'],
])('a decision of the type %j is praised as one of %s', (type, key) => expect(decisionEncourageTheme(type).key).toBe(key))
