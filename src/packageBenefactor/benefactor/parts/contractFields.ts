import { numberOf, textOf } from '@/core/answer'
import { session } from '@/core/session'
import type { FieldRules } from '@/features/forms/fields'
import { amountField, areaField, choiceField, textField } from '@/features/forms/kinds'
import { idCharacters } from '@/features/realName/idNumber'
import { PHONE_LENGTH, phoneDigits } from '@/features/signIn/phone'

const ID_NUMBER = /^(?:\d{15}|\d{17}[\dXx])$/
const MOBILE = /^1[3-9]\d{9}$/

/** The side that signs: who, with which papers, and how to reach them. */
const signer = (label: string, texts: { missing: string; badId: string }): FieldRules[] =>
  [
    { ...choiceField('party', ['本人', '本主体', '其他']), label },
    {
      ...textField('idCard', '身份证号码', { clean: idCharacters, max: 18, placeholder: '请输入' }),
      required: true,
      check: (text: string) => (!text.trim() ? texts.missing : ID_NUMBER.test(text) ? undefined : texts.badId),
    },
    {
      ...textField('phone', '联系方式', { clean: phoneDigits, max: PHONE_LENGTH, placeholder: '请输入' }),
      required: true,
      initial: session.phone,
      check: (text: string) => (MOBILE.test(text) ? undefined : '请输入正确的联系方式'),
      checkedLast: true,
    },
  ] as FieldRules[]

export const contractFields = (): FieldRules[] => [
  ...signer('乙方', { missing: '请输入身份证号码', badId: '身份证号码格式不正确' }),
  {
    ...amountField('serviceFee', '服务费总额', '元', { placeholder: '请输入' }),
    required: true,
    check: fee => (!textOf(fee) ? '请输入服务费总额' : numberOf(fee) > 0 ? undefined : '请输入有效的服务费金额'),
  } satisfies FieldRules<string | number | null> as FieldRules,
]

const MISSING = '请完善所有必填信息'

export const intentFields = (): FieldRules[] => [
  ...signer('甲方', { missing: MISSING, badId: '请输入正确的身份证号码' }),
  areaField('serviceContent', '服务内容', { max: 100, placeholder: '请输入', required: MISSING }) as FieldRules,
  textField('serviceStandard', '服务标准', { placeholder: '请输入', required: MISSING }) as FieldRules,
]
