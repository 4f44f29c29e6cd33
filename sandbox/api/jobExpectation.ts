/*
 * Keeps one job expectation per account in memory and lets its owner read and replace it. The
 * detail route answers an empty object while nothing is stored. The update route checks the
 * required fields, then the id, and only then swaps in the new record.
 */
import { Hono } from 'hono'
import { textOf, type Fields } from '@/core/answer'
import { ok, refuse, type Env, type Family } from '../server'
import { demoAccount, perAccount, timeText } from '../world'

/**
 * One counter numbers both expectations and résumé files, for all accounts, so no two of them get
 * the same number from it.
 */
let lastId = 300

const expectationOf = perAccount((account): { record: Fields | null } => ({
  record:
    account === demoAccount
      ? {
          id: ++lastId,
          clientAccountId: account.id,
          desiredPosition: '产品经理',
          desiredIndustry: '互联网、制造业',
          desiredCity: '杭州',
          salaryA: 30000,
          salaryB: 45000,
          jobStatus: '在职-考虑机会',
          resumeFileList: [
            {
              id: ++lastId,
              clientAccountId: account.id,
              fileUrl: '/client/storage/fetch/产品手册.pdf',
              fileKey: '产品手册.pdf',
              fileName: '林知夏-个人简历.pdf',
              fileSize: 1_258_291,
              uploadedTime: timeText(),
            },
          ],
        }
      : null,
}))

const REQUIRED = ['desiredPosition', 'desiredIndustry', 'desiredCity', 'jobStatus']

export default {
  signedIn: new Hono<Env>()
    .get('/client/my/userJobExpectation/detail', c => c.json(ok(expectationOf(c.var.account).record ?? {})))
    .post('/client/my/updateUserJobExpectation', async c => {
      const body = await c.req.json<Fields & { resumeFileList?: Fields[] }>()
      const kept = expectationOf(c.var.account)
      if (REQUIRED.some(field => !textOf(body[field])) || !body.resumeFileList?.length)
        return c.json(refuse('请填写完整的求职期望'))
      // Null and undefined count as equal here, so a first save must come without an id and a
      // later one must carry the stored id. With 301 stored, a body without an id is refused.
      if ((body.id ?? null) !== (kept.record?.id ?? null)) return c.json(refuse('求职期望不存在'))
      // Files sent back with an id and a time keep both; new ones get theirs here.
      const resumeFileList = body.resumeFileList.map(file => ({
        ...file,
        id: file.id ?? ++lastId,
        uploadedTime: file.uploadedTime ?? timeText(),
      }))
      // The body replaces the record whole, so an optional field that it leaves out is gone.
      kept.record = { ...body, id: kept.record?.id ?? ++lastId, resumeFileList }
      return c.json(ok())
    }),
} satisfies Family
