import { parseCareerFormSuggestion, selectCareerType, startAiWizard, type PublishOption } from '@/api/publishWizard'
import { answerMessage, fieldsOf, textOf, type Fields } from '@/core/answer'
import { answerOnce } from '@/features/conversation/answerOnce'
import { conversationInFront } from '@/features/conversation/livingConversations'
import { keepUntilTaken } from '@/features/conversation/stored/keptTurns'
import type { Conversation, ConversationPage, Message, Part, Question } from '@/features/conversation/types'
import { kindNamed } from '@/features/items/kinds'
import { translateText } from '@/i18n'
import { createBus } from '@/platform/bus'
import { showToast } from '@/platform/feedback'
import { openPage, pageUrl } from '@/platform/pages'
import { formFor, prefillOf, type AiPublishPrefill } from './aiPrefill'

declare module '@/features/conversation/types' {
  interface Parts {
    /** What the user may publish. `byHand`: without the AI's help. */
    publishKinds: { options: readonly PublishOption[]; chosen?: string; byHand?: boolean }
    /** What the AI has made of the user's words, ready for its form. `itemId`: the user has kept or published it as this item. */
    publishForm: { form: string; data: AiPublishPrefill; itemId?: string }
  }
}

/** Asks the server what the user may publish. A kind that they have `wanted` before is chosen at once. */
export function startPublishWizard(talk: ConversationPage, wanted = ''): void {
  const answer = answerOnce(
    startAiWizard,
    ({ memoryId, options, reason }, sink, conversation) => {
      if (memoryId) conversation.id = memoryId
      if (!options.length) {
        return sink.add({ kind: 'notice', text: reason || '您没有在任何公司名下,无法发布事业!' })
      }
      sink.add({ kind: 'publishKinds', options })
    },
    failure => answerMessage(failure, 'AI发布服务暂时不可用，请稍后再试'),
  )
  const chooseWanted = (message: Message) => {
    const card = message.parts.find(part => part.kind === 'publishKinds')
    const isWanted = ({ value, label }: PublishOption) =>
      [value, label].includes(wanted) || (kindNamed(value) ?? kindNamed(label))?.pageType === wanted
    const option = card?.options.find(isWanted)
    if (card && option && talk.conversation.find(message.id)) choosePublishKind(talk, card, option)
  }
  talk.ask('', { rules: { answer, onEnd: chooseWanted } })
}

/** The kinds of items, by the names that the AI uses, too. */
const BY_HAND = [
  '融资',
  '政府招商',
  '招标采购',
  '找合伙',
  '供产品',
  '供服务',
  '资讯图文',
  '企业招商',
  '培训学生招商',
  '资讯视频',
  '会议展览招商',
]

/** The forms of all kinds, for those who write by themselves. No page leads here yet: all ask for the AI's help. */
export const offerPublishForms = ({ conversation }: ConversationPage): unknown =>
  conversation.lastTurn.add({
    parts: [{ kind: 'publishKinds', byHand: true, options: BY_HAND.map(label => ({ label, value: kindNamed(label)!.form })) }],
  })

export function choosePublishKind(talk: ConversationPage, card: Part<'publishKinds'>, { label, value }: PublishOption): void {
  const answer = answerOnce(
    (_, { id }) => selectCareerType({ memoryId: id, type: value }),
    (_, sink) => sink.write(translateText('您可以直接发送文字、图片或文件（PDF/Word/PPT等），我会自动解析并补齐表单。')),
    () => '抱歉，获取项目信息失败，请稍后重试。',
  )
  if (talk.ask(translateText(label), { rules: { answer } })) card.chosen = value
}

/** What the user has chosen last. Of a stored choice only their word for it is left. */
function chosenKind({ messages }: Conversation): string {
  const parts = messages.flatMap(({ parts }) => parts)
  const cards = parts.filter(part => part.kind === 'publishKinds')
  const words = parts.filter(part => part.kind === 'text')
  return cards.findLast(({ chosen }) => chosen)?.chosen ?? words.findLast(({ text }) => kindNamed(text))?.text ?? ''
}

/** The user's words are kept until the server has read them. */
function readWish({ text, prompt, draft }: Question, conversation: Conversation): Promise<Fields> {
  const isTaken = keepUntilTaken(conversation, { text, prompt })
  const suggestion = parseCareerFormSuggestion({
    memoryId: conversation.id,
    userMessage: draft?.text.trim() ?? text,
    imageUrls: draft?.images ?? [],
    fileUrls: draft?.files.map(({ url }) => url) ?? [],
  })
  // A refusal is an answer too; a session that has ended is none.
  suggestion.then(isTaken, failure => fieldsOf(failure).code !== undefined && isTaken())
  return suggestion
}

/** Turns whatever the user sends into a filled form. */
export const fillForm = answerOnce(
  readWish,
  (suggestion, sink, conversation) => {
    sink.write(translateText('已收到您发送的信息，正在为您解析'))
    sink.add({
      kind: 'publishForm',
      form: formFor(chosenKind(conversation), suggestion),
      data: prefillOf(suggestion, conversation.id),
    })
  },
  // Whoever reads it has signed in again where their session had ended.
  failure => answerMessage(fieldsOf(failure).statusCode === 401 ? {} : failure, '抱歉，处理您的请求时出现错误，请重试。'),
)

export function openPrefilledForm(part: Part<'publishForm'>): void {
  const { form, data, itemId: id } = part
  const channel = createBus<Record<string, unknown>>()
  channel.on('itemSaved', itemId => (part.itemId = textOf(itemId)))
  const query = id ? { mode: 'edit', id } : { data: JSON.stringify(data) }
  const isOpen = openPage(pageUrl(`packagePublish/publish/${form}`, query), channel)
  if (!isOpen) showToast('跳转失败，请重试')
}

/** Once `fillForm` has answered. Whoever has gone elsewhere meanwhile finds the form in the conversation. */
export function openFilledForm({ id, parts }: Message): void {
  const filled = parts.find(part => part.kind === 'publishForm')
  if (filled && conversationInFront()?.find(id)) openPrefilledForm(filled)
}
