import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { convertTexts } from '../../build/traditionalTexts'
import { texts as english } from './en'
import { simplifiedTexts } from './zh-CN'

const SOURCE = join(import.meta.dirname, '..')
const HAN = /\p{Script=Han}/u

/** What stays in Simplified Chinese in every language: the texts of some pages, the stand-ins of other apps, words for the server. */
const FIXED = [
  'packageAuth/onboarding/',
  'packageAuth/welcome/',
  'packageAuth/loginOneClick/',
  'packageAuth/forget/',
  'packageAuth/registerForm/',
  'features/identity/IdentitySelectModal',
  'features/notices/GlobalNotice',
  'features/creditPrompt/CertPassedDialog',
  'features/rewards/SeedUserModal',
  'features/creditPrompt/CreditOperatorEnterprisePickerModal',
  'packageAuth/guideProfile/choices',
  'packageAuth/identity/',
  'features/composer/useStreamingAsr',
  'features/quota/QuotaFooter',
  'features/decisions/',
  'features/rewards/invitationText',
  'packageSettings/pages/invite/',
  'packageSettings/pages/keyManage/',
  'packageActivity/pages/lotteryRule/',
  'packageActivity/pages/lotteryLanding/',
  'packageActivity/pages/keyLottery/parts/',
  'platform/native/',
  'im/reports',
]

const sources = readdirSync(SOURCE, { recursive: true, encoding: 'utf8' })
  .filter(file => /\.(ts|vue)$/.test(file) && !/\.test\.ts$|^i18n\//.test(file) && !FIXED.some(path => file.startsWith(path)))
  .map(file => ({
    file,
    code: readFileSync(join(SOURCE, file), 'utf8').replace(/\/\*[\s\S]*?\*\/|(?<!:)\/\/.*|<!--[\s\S]*?-->/g, ''),
  }))

test('every text in the code has its English', () => {
  const missing = sources.flatMap(({ file, code }) =>
    [...code.matchAll(/(['`])((?:(?!\1)[^\\\n]|\\.)*)\1/g)]
      .map(([, , text]) => text!.replaceAll(/\\(.)/g, '$1'))
      .filter(text => HAN.test(text) && !text.endsWith('-') && !Object.hasOwn(english, text))
      .map(text => `${file}: ${text}`),
  )
  expect([...new Set(missing)]).toEqual([])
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
  expect(traditional['加载中']).toBe('載入中...')
  expect(traditional['登录']).toBe('登錄')
  expect(traditional['绑定手机号']).toBe('綁定手機號')
  expect(Object.hasOwn(simplifiedTexts, '验证码倒计时后')).toBe(true)
  expect(traditional['验证码倒计时后']).toBe('秒後重新獲取')
})
