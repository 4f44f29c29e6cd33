import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { Converter, CustomConverter } from 'opencc-js/cn2t'
import type { Plugin } from 'vite'
import { simplifiedTexts } from '../src/i18n/zh-CN.ts'

const folder = join(import.meta.dirname, '../src/i18n')
const readTexts = (file: string) => JSON.parse(readFileSync(join(folder, file), 'utf8')) as Record<string, string>

/** Everyday words that differ in Taiwan, and places where the conversion cuts words wrongly. */
const mendWords = CustomConverter([
  ['信息', '資訊'],
  ['消息', '訊息'],
  ['短信', '簡訊'],
  ['文件', '檔案'],
  ['文件夾', '資料夾'],
  ['文檔', '文件'],
  ['數據', '資料'],
  ['視頻', '影片'],
  ['視頻通話', '視訊通話'],
  ['相冊', '相簿'],
  ['網絡', '網路'],
  ['互聯網', '網際網路'],
  ['在線', '線上'],
  ['鏈接', '連結'],
  ['軟件', '軟體'],
  ['服務器', '伺服器'],
  ['剪貼板', '剪貼簿'],
  ['字符', '字元'],
  ['模塊', '模組'],
  ['人工智能', '人工智慧'],
  ['數字人', '數位人'],
  ['登錄', '登入'],
  ['設置', '設定'],
  ['默認', '預設'],
  ['添加', '新增'],
  ['創建', '建立'],
  ['保存', '儲存'],
  ['發送', '傳送'],
  ['加載', '載入'],
  ['導出', '匯出'],
  ['打印', '列印'],
  ['打印機', '印表機'],
  ['搜索', '搜尋'],
  ['刷新', '更新'],
  ['聯繫', '聯絡'],
  ['點贊', '按讚'],
  ['充值', '儲值'],
  ['質量', '品質'],
  ['營銷', '行銷'],
  ['全屏', '全螢幕'],
  ['實時', '即時'],
  ['傢俱', '家具'],
  ['伙伴', '夥伴'],
  ['發布', '發佈'],
  ['硅', '矽'],
  ['臺', '台'],
  ['賬', '帳'],
  ['天后', '天後'],
  ['額髮放', '額發放'],
  ['低迴報', '低回報'],
  ['看錶單', '看表單'],
  ['交併通過', '交並通過'],
  ['保存併發布', '儲存並發佈'],
  ['衝一杯', '沖一杯'],
  ['機制造', '機製造'],
  ['學制品', '學製品'],
  ['葉復烤', '葉複烤'],
  ['提交匯報', '提交彙報'],
  ['/周/', '/週/'],
  ['周計劃', '週計劃'],
  ['周標準', '週標準'],
])

/** The Traditional Chinese catalogue, converted from every text that the app knows; `zh-TW.corrections.json` has the last word. */
export function convertTexts(): Record<string, string> {
  const convert = Converter({ from: 'cn', to: 'tw' })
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
