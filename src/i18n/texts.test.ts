import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { convertTexts } from '../../build/traditionalTexts'
import { texts as english } from './en'
import fromServer from './en/mainTexts/fromServer.json'
import industries from './en/mainTexts/industries.json'
import regions from './en/mainTexts/regions.json'
import { simplifiedTexts } from './zh-CN'

const HAN = /\p{Script=Han}/u
const COMMENT = /\/\*[\s\S]*?\*\/|(?<!:)\/\/.*|<!--[\s\S]*?-->/g
/** In quotes, or the key of a table. */
const LITERAL = /(['`])((?:(?!\1)[^\\\n]|\\.)*)\1|(?<=[\s{])(\p{Script=Han}+)(?=: )/gu
/** A text, or a whole table, that is sent as it stands and never shown has this comment before it. */
const SENT = /\/\* sent \*\/\s*(?:(['`])(?:(?!\1)[^\\]|\\.)*\1|[[{][\s\S]*?\n[\]}])/g

/** Named as modules, so that a change of any of them runs this test. */
const modules = import.meta.glob(['../**/*.{ts,vue}', '!./**', '!**/*.test.ts'])
const sources = Object.keys(modules)
  .map(file => ({
    file,
    code: readFileSync(join(import.meta.dirname, file), 'utf8')
      .replace(SENT, '')
      .replace(COMMENT, ''),
  }))
  // Rules and agreements stay in the language in which they bind.
  .filter(({ code }) => !code.includes('lang="zh-CN"'))

const used = sources.flatMap(({ file, code }) =>
  [...code.matchAll(LITERAL)].map(([, , text, key]) => ({
    file,
    text: key ?? text!.replaceAll('\\n', '\n').replaceAll(/\\(.)/g, '$1'),
  })),
)

test('every text in the code has its English', () => {
  const missing = used.filter(({ text }) => HAN.test(text) && !text.endsWith('-') && !Object.hasOwn(english, text))
  expect([...new Set(missing.map(({ file, text }) => `${file}: ${text}`))]).toEqual([])
})

test('every English text is used', () => {
  // What only the server says, what `@vant/area-data` names and the table of industries stand in no text of the code.
  const known = new Set([
    ...used.flatMap(({ text }) => [text, text.replace('发布-', '编辑-')]),
    ...Object.keys({ ...fromServer, ...regions, ...industries }),
    '当前语言',
  ])
  expect(Object.keys(english).filter(text => HAN.test(text) && !known.has(text))).toEqual([])
})

test('no subject gives a text another English than the others', () => {
  const subjects = import.meta.glob<Record<string, string>>('./en/mainTexts/*.json', { eager: true, import: 'default' })
  const entries = Object.values(subjects).flatMap(Object.entries<string>)
  const main = Object.fromEntries(entries)
  expect(entries.filter(([text, words]) => words !== main[text])).toEqual([])
})

test('every text of a template passes through the look-up', () => {
  const bare = sources.flatMap(({ file, code }) => {
    const template = /<template>[\s\S]*<\/template>/.exec(code)?.[0] ?? ''
    const outside = template.replace(/\{\{[\s\S]*?\}\}/g, '').replace(/(?:[:@#]|v-)[\w:.-]+="[^"]*"/g, '')
    return [...outside.matchAll(/[^\s<>"]*\p{Script=Han}[^<>"\n]*/gu)].map(([text]) => `${file}: ${text}`)
  })
  expect(bare).toEqual([])
})

test('Traditional Chinese is converted from the shown text, and corrections have the last word', () => {
  const traditional = convertTexts()
  expect(Object.hasOwn(simplifiedTexts, '验证码倒计时后')).toBe(true)
  expect(traditional).toMatchObject({
    加载中: '載入中...',
    登录: '登錄',
    绑定手机号: '綁定手機號',
    等刷新再说: '等更新再說',
    '{days}天后过期': '{days}天後過期',
    验证码倒计时后: '秒後重新獲取',
    注销账号: '註銷帳號',
    统一社会信用代码: '統一社會信用代碼',
    '预计3~5个工作日内核验完成': '預計3~5個工作日內核驗完成',
    升级会员每月足额发放: '升級會員每月足額發放',
    提交汇报: '提交彙報',
    周: '週',
    '日/周/月/季/年/战略': '日/週/月/季/年/戰略',
    化学原料和化学制品制造业: '化學原料和化學製品製造業',
  })
})
