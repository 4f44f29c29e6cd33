import { numberOf } from '@/core/answer'
import { translateText } from '@/i18n'

/** What help is worth to whoever asks for it; the last choice is an amount of their own. */
export const REWARD_CHOICES = ['无酬金 感恩贵人，日后必报-暂不设酬金', '100元', '500元', '1000元', '自定义']

export interface Reward {
  choice: number
  /** In yuan, as typed; counts for the last choice only. */
  amount: string
}

export const hasOwnAmount = ({ choice }: Reward): boolean => choice === REWARD_CHOICES.length - 1

const yuanOf = ({ amount }: Reward): number => Math.round(numberOf(amount) * 100) / 100

export const rewardProblem = (reward: Reward): string | undefined =>
  hasOwnAmount(reward) && !(yuanOf(reward) > 0) ? '请输入自定义酬金金额' : undefined

/** The reward in the words that the user has seen. */
export const rewardText = (reward: Reward): string =>
  hasOwnAmount(reward) ? /* sent */ `${yuanOf(reward)}元` : translateText(REWARD_CHOICES[reward.choice]!)
