import { computed, reactive, ref, watch, type Ref } from 'vue'
import type { Draft } from '@/features/conversation/types'
import { translateText } from '@/i18n'
import { storage } from '@/platform/storage'
import { DECISION_SCENARIOS } from './scenarios'

/** A scenario that asks for nothing but the name of a company. */
export const CREDIT = 'credit'
/** Wants a document to check. It has a button of its own in place of a scenario. */
export const LEGAL_COMPLIANCE = 'legalCompliance'

const LEGAL_COMPLIANCE_PROMPT = /* sent */ '请帮我检查一下这份文档有没有法律风险'
const creditQuestion = (company: string): string => (company.trim() ? /* sent */ `帮我查一下「${company.trim()}」的信用信息` : '')

export type Decision = ReturnType<typeof useDecision>

/** What the next question is to decide. `text` is the question that the user writes; `kept` holds what they have told beside it. */
export function useDecision(text: Ref<string>, kept: Ref<Draft['decision']> = ref()) {
  /** The key of a scenario, `LEGAL_COMPLIANCE`, or empty. */
  const chosen = ref(kept.value?.chosen ?? '')
  const scenario = computed(() => DECISION_SCENARIOS.find(({ key }) => key === chosen.value))
  /** What the scenario asks for, by its labels. */
  const details = ref<Record<string, string>>({ ...kept.value?.details })
  watch(
    details,
    told => (kept.value = Object.values(told).some(Boolean) ? { chosen: chosen.value, details: { ...told } } : undefined),
    { deep: true },
  )
  const company = ref('')
  /** What the user had written before a question of ours took its place. */
  let ownText = ''
  const wantsDocument = ref(false)

  const example = () => scenario.value && translateText(scenario.value.example)
  /** The question is ours, and the user has left it as it was. */
  const isUntouched = computed(
    () => text.value.trim() === (chosen.value === LEGAL_COMPLIANCE ? LEGAL_COMPLIANCE_PROMPT : example()),
  )

  /** What the user has written themselves, be it in place of a question of ours or before it stood there. */
  function written(): string {
    if (isUntouched.value || (ownText && chosen.value === CREDIT)) return ownText
    return [ownText, text.value].filter(Boolean).join('\n')
  }

  function choose(key: string) {
    if (key === chosen.value) return
    text.value = chosen.value === CREDIT ? ownText : written()
    ownText = ''
    chosen.value = key
    details.value = {}
    company.value = ''
    wantsDocument.value = key === LEGAL_COMPLIANCE
    if (key !== CREDIT && key !== LEGAL_COMPLIANCE) return
    ownText = text.value
    text.value = key === CREDIT ? '' : LEGAL_COMPLIANCE_PROMPT
  }

  /** Chooses a scenario with its example, unless the user has written something. A second time takes both back. */
  function tryOut(key: string) {
    const isOn = key === chosen.value
    choose(isOn ? '' : key)
    if (!isOn && key !== CREDIT && !text.value.trim()) text.value = example()!
  }

  return reactive({
    chosen,
    scenario,
    details,
    written,
    wantsDocument,
    /** Writing a name writes the question. */
    company: computed({
      get: () => company.value,
      set: name => {
        company.value = name
        text.value = creditQuestion(name)
      },
    }),
    /** The details in words, to stand before the question. */
    text: computed(() =>
      (scenario.value?.details ?? [])
        .map(([label]) => [label, details.value[label]?.trim()])
        .filter(([, detail]) => detail)
        .map(line => line.join('：'))
        .join('\n'),
    ),
    choose,
    tryOut,
    /** The company is yet to be named, as the user sees. */
    isBlank: ({ text: asked }: Pick<Draft, 'text'>): boolean => chosen.value === CREDIT && !asked.trim(),
    /** Why the question cannot be asked yet. */
    refusal: ({ files }: Pick<Draft, 'files'>): string | undefined =>
      wantsDocument.value && !files.length ? translateText('请先上传法务合规文件') : undefined,
    /** The scenario stays for the questions that follow, with what it was told. */
    onSend() {
      if (scenario.value?.code) storage.set('decisionType', scenario.value.label)
      else storage.remove('decisionType')
      wantsDocument.value = false
      if (chosen.value === CREDIT) return choose('')
      if (ownText) text.value = ownText
      ownText = ''
    },
  })
}
