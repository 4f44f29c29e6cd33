import { reactive, shallowRef } from 'vue'
import {
  CERT_PAPERS,
  getEnterpriseCertGuideDetail,
  getEnterpriseCreateGuideDetail,
  saveEnterpriseCreateGuide,
  sendLegalPersonCode,
  submitEnterpriseCert,
  verifyLegalPersonCode,
  type CertPapers,
  type EnterpriseCreateGuideDetail,
  type EnterpriseSearchHit,
} from '@/api/enterpriseGuide'
import { answerMessage, textFields } from '@/core/answer'
import { forThisAccount } from '@/core/asker'
import { resolveAssetUrl } from '@/core/assets'
import { changesIn } from '@/core/changes'
import { runAction } from '@/core/runAction'
import { toastSuccess } from '@/core/toasts'
import { certifyOnce } from '@/features/companies/joining/certifyOnce'
import { actAsPerson } from '@/features/identity/switchIdentity'
import { useSmsCode } from '@/features/signIn/useSmsCode'
import { showToast } from '@/platform/feedback'

const noPapers = (): CertPapers => textFields({}, CERT_PAPERS)

/** What a company's legal person hands in. Each action answers whether it worked; the user has been told. */
export function useCertification() {
  const company = shallowRef<EnterpriseSearchHit | EnterpriseCreateGuideDetail>()
  let enterpriseEsId = ''
  const form = reactive({ papers: noPapers(), agreed: false })
  const changes = changesIn(form)
  const handIn = certifyOnce((sent: { enterpriseEsId: string; phone: string; papers: CertPapers }) =>
    submitEnterpriseCert(sent.enterpriseEsId, sent.phone, sent.papers),
  )
  const sms = useSmsCode({
    send: phone => sendLegalPersonCode(enterpriseEsId, phone),
    sentBy: ['code200'],
    failed: '发送失败，请重试',
    sentText: answer => answerMessage(answer, '验证码已发送'),
  })

  return {
    company,
    form,
    isChanged: changes.isChanged,
    sms,

    /** Begins anew for another company: nothing that proves one may end up with the next. */
    async begin(hit: EnterpriseSearchHit): Promise<boolean> {
      const isNew = hit.enterpriseEsId !== enterpriseEsId
      if (isNew) {
        enterpriseEsId = hit.enterpriseEsId
        company.value = hit
        Object.assign(form, { papers: noPapers(), agreed: false })
        Object.assign(sms, { phone: '', code: '' })
      }
      const isBegun = await runAction(
        async stopped => {
          const checkAccount = forThisAccount()
          const details = await getEnterpriseCreateGuideDetail(enterpriseEsId).catch(() => undefined)
          // By now another company may have been chosen, or somebody else have signed in.
          stopped.throwIfAborted()
          checkAccount()
          if (details?.enterpriseName) company.value = details
          // Without this the server learns of the company from its papers.
          await saveEnterpriseCreateGuide(enterpriseEsId).catch(() => undefined)
          const earlier = await getEnterpriseCertGuideDetail(enterpriseEsId).catch(() => undefined)
          stopped.throwIfAborted()
          if (!earlier) return
          // What was handed in before comes back, where the user has nothing newer.
          for (const name of CERT_PAPERS) form.papers[name] ||= earlier[name] && resolveAssetUrl(earlier[name])
          sms.phone ||= earlier.legalPersonMobile
          form.agreed ||= earlier.agreementChecked
        },
        { during: '查询中...' },
      )
      if (isNew) changes.keep()
      return isBegun
    },

    async verifyPhone(): Promise<boolean> {
      const { phone, code } = sms
      if (!phone) {
        showToast('请输入法人手机号')
        return false
      }
      let answer: unknown
      const verify = async () => (answer = await verifyLegalPersonCode(enterpriseEsId, phone, code))
      const isVerified = await runAction(verify, { during: '验证中...', failed: '验证失败，请重试' })
      if (isVerified) toastSuccess(answer, '手机号验证成功')
      return isVerified
    },

    async submit(): Promise<boolean> {
      const sent = { enterpriseEsId, phone: sms.phone, papers: { ...form.papers } }
      const send = async (stopped: AbortSignal) => {
        await actAsPerson(stopped)
        await handIn(sent, stopped)
      }
      const isSent = await runAction(send, { during: '提交中...', failed: '提交失败，请重试' })
      if (isSent) changes.keep()
      return isSent
    },
  }
}
