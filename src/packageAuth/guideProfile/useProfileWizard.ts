import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { generateNickname, saveGuideProfile } from '@/api/guideProfile'
import { accepted, fieldsOf, listOf, numberOf } from '@/core/answer'
import { askBeforeLosing } from '@/core/leaving'
import { closeWizard, storedWizard, storeWizard } from '@/core/profileWizard'
import { runAction } from '@/core/runAction'
import { session } from '@/core/session'
import { useAction } from '@/core/useAction'
import { sendUserTags } from '@/features/identity/userTags'
import { showToast } from '@/platform/feedback'
import { GUIDE_AVATAR_PRESETS } from './choices'

export const STEPS = ['nickName', 'avatar', 'industry', 'city', 'identity', 'goals'] as const
const MOST_GOALS = 3

const tell = (text: string) => showToast(text)

/** Six questions to a new user. What they pass over stays empty and is sent so. */
export function useProfileWizard() {
  const stored = storedWizard()
  const answers = reactive({
    nickName: '',
    avatarUrl: GUIDE_AVATAR_PRESETS[0]!,
    industry: '',
    city: '',
    identity: '',
    goals: [] as string[],
    ...fieldsOf(stored.answers),
  })
  /** The province and city that the wheels stand at. */
  const region = ref(listOf(stored.region) as string[])

  const number = ref(numberOf(stored.number, 1))
  const step = computed(() => STEPS[number.value - 1]!)
  const saved = ref(false)

  watch([answers, region, number], () => saved.value || storeWizard({ answers, region: region.value, number: number.value }), {
    immediate: true,
  })
  onScopeDispose(closeWizard)
  askBeforeLosing(() => !saved.value)

  /** What comes late never takes the place of a name that was typed, or gone on with, since. */
  const suggestNickname = useAction(async ({ asked }: { asked: boolean }) => {
    const before = answers.nickName
    const nickName = await generateNickname().catch(() => '')
    if (nickName && step.value === 'nickName' && answers.nickName === before) answers.nickName = nickName
    if (!nickName && asked) tell('昵称生成失败，请重试')
  })
  if (!answers.nickName) void suggestNickname.run({ asked: false })

  function chooseIdentity(name: string) {
    if (name !== answers.identity) answers.goals = []
    answers.identity = name
  }

  function toggleGoal(name: string) {
    if (answers.goals.includes(name)) answers.goals = answers.goals.filter(goal => goal !== name)
    else if (answers.goals.length < MOST_GOALS) answers.goals.push(name)
    else tell('最多选择3项')
  }

  const finish = useAction(async () => {
    const { nickName, avatarUrl, industry, city, identity, goals } = answers
    const send = async () => {
      accepted(await saveGuideProfile({ nickName: nickName.trim(), avatarUrl }), { flags: true })
      void sendUserTags({ userId: session.accountId, industry, city, identity, currentGoal: goals.join(',') })
      closeWizard()
    }
    saved.value = await runAction(send, { during: '保存中...', failed: '保存失败，请重试' })
  })

  function next() {
    if (step.value === 'nickName' && !answers.nickName.trim()) return tell('请输入你的昵称')
    if (step.value === 'identity' && !answers.identity) return tell('请选择身份')
    if (step.value === 'city') answers.city = region.value.join(',')
    if (step.value === 'goals') return void finish.run()
    number.value++
  }

  /** Without an identity there are no goals to ask for. */
  function skip() {
    if (step.value === 'industry') answers.industry = ''
    if (step.value === 'city') answers.city = ''
    if (step.value === 'identity') answers.identity = ''
    if (step.value === 'identity' || step.value === 'goals') {
      answers.goals = []
      return void finish.run()
    }
    number.value++
  }

  const back = () => void number.value--

  return { answers, region, number, step, saved, suggestNickname, chooseIdentity, toggleGoal, finish, next, skip, back }
}
