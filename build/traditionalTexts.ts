import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { Converter, CustomConverter } from 'opencc-js/cn2t'
import type { Plugin } from 'vite'
import { simplifiedTexts } from '../src/i18n/zh-CN.ts'

const folder = join(import.meta.dirname, '../src/i18n')
const readTexts = (file: string) => JSON.parse(readFileSync(join(folder, file), 'utf8')) as Record<string, string>

/** The conversion takes these everyday words for a programmer's, or for others that are written alike. */
const mendWords = CustomConverter([
  ['釋出', '發佈'],
  ['繫結', '綁定'],
  ['許可權', '權限'],
  ['稽核', '審核'],
  ['型別', '類型'],
  ['例項', '實例'],
  ['宣告', '聲明'],
  ['高階', '高級'],
  ['智慧體', '智能體'],
  ['重新整理', '更新'],
  ['視窗期', '窗口期'],
  ['檢視', '查看'],
  ['排程', '調度'],
  ['專案', '項目'],
  ['引數', '參數'],
  ['伙伴', '夥伴'],
  ['發布', '發佈'],
  ['天后', '天後'],
  ['使用者', '用戶'],
  ['充值', '儲值'],
  ['質量', '品質'],
  ['營銷', '行銷'],
  ['數字人', '數位人'],
  ['點贊', '按讚'],
  ['全屏', '全螢幕'],
  ['臺', '台'],
  ['賬', '帳'],
])

/** The Traditional Chinese catalogue, converted from every text that the app knows; `zh-TW.corrections.json` has the last word. */
export function convertTexts(): Record<string, string> {
  const convert = Converter({ from: 'cn', to: 'twp' })
  const sources = readdirSync(join(folder, 'en'), { recursive: true, encoding: 'utf8' })
    .filter(file => file.endsWith('.json'))
    .flatMap(file => Object.keys(readTexts(join('en', file))))
  const converted = [...new Set([...sources, ...Object.keys(simplifiedTexts)])].map(key => [
    key,
    mendWords(convert(simplifiedTexts[key] ?? key)),
  ])
  return { ...Object.fromEntries(converted.filter(([key, text]) => key !== text)), ...readTexts('zh-TW.corrections.json') }
}

const NAME = 'virtual:traditional-texts'

export const traditionalTexts = (): Plugin => ({
  name: 'traditional-texts',
  resolveId: id => (id === NAME ? `\0${NAME}` : undefined),
  load: id => (id === `\0${NAME}` ? `export default ${JSON.stringify(convertTexts())}` : undefined),
})
