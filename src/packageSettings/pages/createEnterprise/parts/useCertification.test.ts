import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import type { EnterpriseSearchHit } from '@/api/enterpriseGuide'
import { httpGet } from '@/core/request'
import { shownOverlay } from '@/platform/feedback'
import { useCertification } from './useCertification'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn(async () => ({ code: 200 })) }))

test('what comes late of a company that was given up is not shown of the next one', async () => {
  const certification = effectScope().run(useCertification)!
  const answers: (() => void)[] = []
  vi.mocked(httpGet).mockImplementation((_, data) => {
    const { enterpriseEsId } = data as EnterpriseSearchHit
    const answer = { code: 200, data: { enterpriseName: `${enterpriseEsId}公司`, legalPersonMobile: enterpriseEsId } }
    return enterpriseEsId === '甲' ? new Promise(resolve => answers.push(() => resolve(answer))) : Promise.resolve(answer)
  })
  const begin = (enterpriseEsId: string) => certification.begin({ enterpriseEsId } as EnterpriseSearchHit)
  const first = begin('甲')
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  shownOverlay.value!.stop()
  expect([await first, await begin('乙')]).toEqual([false, true])
  answers[0]!()
  await new Promise(resolve => setTimeout(resolve))
  expect([certification.company.value!.enterpriseName, certification.sms.phone]).toEqual(['乙公司', '乙'])
})
