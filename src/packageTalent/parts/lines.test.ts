import { expect, test } from 'vitest'
import { numberedLines } from './lines'

test.each([
  ['开发客户；维护渠道', ['1. 开发客户', '2. 维护渠道']],
  ['1. 开发客户\n2．维护渠道；含新渠道', ['1. 开发客户', '2．维护渠道；含新渠道']],
  ['（1）开发客户\n\n出差', ['（1）开发客户', '2. 出差']],
  ['3年经验', ['1. 3年经验']],
  ['装卸\n3.5 吨叉车驾驶', ['1. 装卸', '2. 3.5 吨叉车驾驶']],
  [' ', []],
])('%j reads as the list %j', (text, lines) => expect(numberedLines(text)).toEqual(lines))
