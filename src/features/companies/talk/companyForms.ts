import { FileCheck2, ImagePlus, MessageSquareText } from 'lucide-static'
import { resolveAssetUrl } from '@/core/assets'
import { filesField } from '@/features/files/filesField'
import type { FieldRules } from '@/features/forms/fields'
import { areaField, choiceField, textField, trimmed } from '@/features/forms/kinds'
import SwitchField from '@/features/forms/SwitchField.vue'

/** One of a few; sent by the server's name for it. */
const codeField = (name: string, label: string, codes: Readonly<Record<string, string>>): FieldRules<number> => ({
  ...choiceField(name, Object.values(codes)),
  label,
  write: place => ({ [name]: Object.keys(codes)[place] }),
})

const evidence = (...field: Parameters<typeof filesField>): FieldRules<string[]> => ({
  ...filesField(...field),
  write: files => ({ [field[0]]: files.map(resolveAssetUrl).join() }),
})

export interface CompanyForm {
  icon: string
  /** What the user can do, and what for. */
  label: string
  text: string
  /** Part of the path that takes it. */
  path: string
  title: string
  fields: readonly FieldRules[]
  notice: string
  /** Said where the company's id is not known. */
  missing: string
  sent: string
}

/** What users can add to a company's record. */
export const COMPANY_FORMS: readonly CompanyForm[] = [
  {
    icon: MessageSquareText,
    label: '写评价',
    text: '分享你与这家企业的合作体验',
    path: 'review',
    title: '评价该企业',
    fields: [
      codeField('reviewType', '评价类型', { GOOD: '好评', BAD: '差评' }),
      trimmed(
        areaField('content', '评价内容', {
          max: 500,
          required: '请填写评价内容',
          placeholder: '请描述真实合作经历，例如交付质量、履约情况、沟通响应等。',
        }),
      ),
      evidence('imageUrls', '图片证明（选填）', { max: 6, hint: '最多 6 张，支持 JPG/PNG' }),
      {
        name: 'anonymousFlag',
        label: '匿名展示',
        initial: true,
        control: SwitchField,
        props: { text: '报告摘要中不展示你的个人身份' },
        // The server counts 0 as "anonymous".
        write: isAnonymous => ({ anonymousFlag: isAnonymous ? 0 : 1 }),
      },
    ],
    notice: '可上传合同、订单、交付物或沟通截图；公开前将先审核。评价提交后进入审核队列，审核通过后才会计入用户评价统计与摘要。',
    missing: '缺少企业ID，无法提交评价',
    sent: '评价已提交',
  },
  {
    icon: ImagePlus,
    label: '上传企业照片',
    text: '上传办公场地、产品等实景照片',
    path: 'photo',
    title: '上传企业相关照片',
    fields: [
      codeField('photoType', '照片类型', {
        OFFICE: '办公场地',
        PRODUCT: '产品/设备',
        DELIVERY: '交付现场',
        STORE: '门店/厂房',
      }),
      evidence('imageUrls', '添加图片', { max: 9, required: '请添加图片', hint: '最多 9 张，支持 JPG/PNG' }),
      trimmed(textField('description', '图片说明', { max: 80, placeholder: '请输入相关图片信息' })),
    ],
    notice: '审核通过后可补充到企业动态资料，不在当前页展示审核状态。',
    missing: '缺少企业ID，无法提交照片',
    sent: '照片已提交',
  },
  {
    icon: FileCheck2,
    label: '合作备案',
    text: '上传合同、订单或付款凭证，核验后计入活跃度',
    path: 'contract',
    title: '合作备案',
    fields: [
      codeField('materialType', '材料类型', {
        CONTRACT: '合同',
        ORDER: '订单',
        INVOICE: '发票',
        PAYMENT: '付款凭证',
        ACCEPTANCE: '验收单',
        OTHER: '其他材料',
      }),
      evidence('fileUrls', '上传文件', {
        max: 10,
        required: '请上传备案材料',
        fileType: 'all',
        hint: '最多 10 个文件，支持图片、文档、PDF',
      }),
      trimmed(
        textField('cooperationRole', '合作关系', {
          max: 60,
          required: '请输入合作关系',
          placeholder: '请输入与该企业的合作关系',
        }),
      ),
      trimmed(
        areaField('description', '合同说明（选填）', {
          max: 200,
          placeholder: '例如：2025年设备采购合同，三次交付均已完成。',
        }),
      ),
    ],
    notice: '平台会保护合同金额、联系人、手机号、银行账号等敏感信息。核验通过后，只计入平台活跃度与履约记录的聚合统计。',
    missing: '缺少企业ID，无法提交备案',
    sent: '备案材料已提交',
  },
]
