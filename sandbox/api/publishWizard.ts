import { Hono } from 'hono'
import { listOf, textOf, type Fields } from '@/core/answer'
import { CAREER_ITEM_KINDS, kindNamed, type CareerItemKind } from '@/features/items/kinds'
import { fileNameFromUrl } from '@/platform/files/download'
import { pause } from '@/platform/pause'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { push } from '../agent/pushes'
import { SAMPLES } from '../agent/samples'
import { noteAnswer, noteQuestion } from '../agent/talks'
import { tagsIn } from '../items/tags'
import { ok, refuse, type Env, type Family } from '../server'
import { perAccount, type Account } from '../world'

const THINKING_MS = 800
const TITLE_LENGTH = 15
/** What may come before a form, where the user asks for it. */
const PREPARATIONS: readonly number[] = [
  AGENT_SOCKET_TYPES.SELECT_TEAM,
  AGENT_SOCKET_TYPES.SHOW_TASK_INFO,
  AGENT_SOCKET_TYPES.PROJECT_PROPOSAL,
]

/** The talks in which an account is about to publish, by their memory ids, and what kind of item it is to be. */
const wizardsOf = perAccount(() => new Map<string, CareerItemKind | undefined>())

/** "800万" is 8000000. */
function amountIn(text: string, unit: string): number {
  const [, number = 0, tenThousands] = new RegExp(`(\\d+(?:\\.\\d+)?)\\s*(万)?\\s*${unit}`).exec(text) ?? []
  return Number(number) * (tenThousands ? 10_000 : 1)
}

/** What can be read out of the user's words, or out of the names of their documents. */
function suggestionFrom(text: string, fileUrls: unknown[]): Fields {
  const names = fileUrls.map(url => fileNameFromUrl(textOf(url)).replace(/\.\w+$/, ''))
  const told = text || names.join('，')
  const [title = ''] = told.replace(/^(?:我?(?:想|要)+|请?帮我)?(?:发布|发)?(?:一[个条篇批])?/, '').split(/[，。,.;；\n]/)
  const amount = amountIn(told, '元?')
  return {
    name: title.trim().slice(0, TITLE_LENGTH),
    labels: [...tagsIn(told), '诚信经营'].join(),
    introduction: told,
    content: told,
    price: amountIn(told, '元'),
    financingAmount: amount,
    investmentAmount: amount,
  }
}

const answerTo = (account: Account, memoryId: string, question: string, answer: string): void => {
  noteQuestion(account, memoryId, question, 'publishing')
  noteAnswer(account, memoryId, `quorvane_result${answer}`)
}

export default {
  signedIn: new Hono<Env>()
    .post('/ai/wizard/start', async c => {
      await pause(THINKING_MS / 2)
      const memoryId = String(Date.now())
      wizardsOf(c.var.account).set(memoryId, undefined)
      const options = CAREER_ITEM_KINDS.map(({ label, aliases: [alias = label], pageType }) => ({
        label: alias,
        value: pageType,
      }))
      return c.json(ok(null, { memoryId, options }))
    })
    .post('/ai/career/type/select', async c => {
      const { memoryId, type } = await c.req.json<Fields>()
      await pause(THINKING_MS / 2)
      const kind = kindNamed(textOf(type))
      const wizards = wizardsOf(c.var.account)
      if (!kind || !wizards.has(textOf(memoryId))) return c.json(refuse('会话已失效，请重新开始'))
      wizards.set(textOf(memoryId), kind)
      answerTo(c.var.account, textOf(memoryId), kind.label, '您可以直接发送文字、图片或文件，我会自动解析并补齐表单。')
      return c.json(ok(null, { requiredFields: ['name', 'labels', 'thumbnailPath'] }))
    })
    .post('/ai/career/form-suggest/parse', async c => {
      const { memoryId, userMessage, imageUrls, fileUrls } = await c.req.json<Fields>()
      const [text, images, files] = [textOf(userMessage), listOf(imageUrls), listOf(fileUrls)]
      await pause(THINKING_MS)
      if (text.length < 4 && !files.length) return c.json(refuse('信息太少，请再多介绍一些'))
      const question = [text, ...images, ...files].filter(Boolean).join()
      answerTo(c.var.account, textOf(memoryId), question, '已收到您发送的信息，正在为您解析')
      for (const { type, words, data } of SAMPLES)
        if (PREPARATIONS.includes(type) && words?.test(text)) push(c.var.account, textOf(memoryId), { type, data })
      return c.json(ok(null, { json: JSON.stringify(suggestionFrom(text, files)) }))
    }),
} satisfies Family
