import { openPage, pageUrl } from '@/platform/pages'

/** The titles under which the server keeps what users agree to. */
type AgreementTitle =
  '用户协议' | '隐私协议' | '会员服务协议' | '金豆购买及使用协议' | '实名认证服务协议' | '个人身份认证协议' | '企业认证服务协议'

/** Every link to an agreement leads here. */
export const openAgreement = (title: AgreementTitle): boolean =>
  openPage(pageUrl('/packageSettings/pages/agreement/richtext', { title }))
