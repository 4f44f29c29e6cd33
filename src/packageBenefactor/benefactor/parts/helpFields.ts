import { HELP_CATEGORIES, HELP_URGENCY_LEVELS } from '@/features/circle/help'
import type { FieldRules } from '@/features/forms/fields'
import { areaField, choiceField, textField, trimmed } from '@/features/forms/kinds'
import { rewardProblem, rewardText, type Reward } from './reward'
import RewardField from './RewardField.vue'

const category: FieldRules<number> = {
  ...choiceField('category', HELP_CATEGORIES),
  label: '分类',
  write: place => ({ itemType: HELP_CATEGORIES[place] }),
}

const OFFER_MISSING = '请完善必填项'

export const OFFER_FIELDS = [
  trimmed(textField('resourceRelation', '我的资源和关系', { placeholder: '请输入', required: OFFER_MISSING, as: 'name' })),
  category,
  trimmed(areaField('helpScope', '我能帮忙的范围', { placeholder: '请输入内容', required: OFFER_MISSING, as: 'content' })),
  trimmed(textField('priceExample', '服务费用报价', { placeholder: '请输入', as: 'feeDescription' })),
] as FieldRules[]

const reward: FieldRules<Reward> = {
  name: 'reward',
  label: '总酬金',
  labelAbove: true,
  initial: { choice: 0, amount: '' },
  control: RewardField,
  check: rewardProblem,
  write: held => ({ feeDescription: rewardText(held) }),
}

const REQUEST_MISSING = '请输入必填项'

export const REQUEST_FIELDS = [
  trimmed(textField('title', '标题', { placeholder: '请输入', required: REQUEST_MISSING, as: 'name' })),
  category,
  { ...choiceField('urgencyLevel', HELP_URGENCY_LEVELS), label: '紧急程度', initial: HELP_URGENCY_LEVELS.length - 1 },
  trimmed(areaField('desc', '说明', { max: 100, placeholder: '请输入内容', required: REQUEST_MISSING, as: 'content' })),
  reward,
] as FieldRules[]
