import { getCertificationStatus } from '@/api/enterpriseGuide'
import { createOnce } from '@/core/createOnce'
import { isEnterpriseVerifyFailed } from './verification'

/** Hands in a company's certification. The server takes one, also from whoever has not heard that it did. */
export const certifyOnce = <Sent extends { enterpriseEsId: string }>(create: (sent: Sent) => Promise<unknown>) =>
  createOnce({
    create,
    async find({ enterpriseEsId }: Sent) {
      const status = await getCertificationStatus(enterpriseEsId)
      return status && !isEnterpriseVerifyFailed(status) ? status : undefined
    },
  })
