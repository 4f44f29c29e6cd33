import type { Page, Request } from '@playwright/test'
import { RECORDS } from './nineQuestions/records'
import { api, expect, newPhone, reopen, storeSession, test } from './support'

/**
 * A save hangs on the line; the user stops waiting, corrects it and saves again. Then the first one reaches the server after all. What
 * was saved last has to stand.
 */
interface Save {
  what: string
  /** Makes what is changed; answers what stands in addresses under its name. */
  prepare?: (page: Page, token: string, phone: string) => Promise<Record<string, string>>
  page: string
  /** Opens the field where the page has several, and after a save that was given up. */
  open?: (page: Page) => Promise<unknown>
  field: string
  press: string
  sends: string
  there: string
}

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click()

const SAVES: Save[] = [
  {
    what: 'a report on a task',
    async prepare(page, token, phone) {
      const plan = await page.request.post('/sandbox/control/plan', { data: { phone, task: '寄出样品' } })
      const { task } = (await plan.json()).data
      await api(page, token, '/ai/progressLogs/commitAudit', { taskId: task, content: '在准备', progress: 20 })
      return { task }
    },
    page: 'packageCore/pages/taskBoard/taskBoard',
    open: page => press(page, '修改汇报'),
    field: '进度描述',
    press: '更新汇报',
    sends: '/progressLogs/update',
    there: '/ai/progressLogs/queryByTaskId?taskId={task}',
  },
  {
    what: 'one’s own name',
    page: 'packageSettings/pages/updataName',
    field: '昵称',
    press: '确认',
    sends: '/profile/nickname/save',
    there: '/client/mine/profile/detail',
  },
  {
    what: 'the name of a folder',
    prepare: async (page, token) => (await api(page, token, '/client/knowledge-folder/create', { name: '合同' }), {}),
    page: 'packageQuorvaneai/pages/cloudSpace/cloudSpace',
    async open(page) {
      await page.getByRole('button', { name: '更多' }).first().click()
      await press(page, '重命名')
    },
    field: '请输入文件夹名称',
    press: '确定',
    sends: '/knowledge-folder/rename',
    there: '/client/knowledge-folder/tree',
  },
]

for (const { what, prepare, page: address, open, field, press: button, sends, there } of SAVES)
  test(`${what}: the later save wins`, async ({ page }) => {
    const phone = newPhone()
    const { token } = await storeSession(page, phone)
    const places = (await prepare?.(page, token, phone)) ?? {}
    const stored = async () =>
      JSON.stringify(
        await api(
          page,
          token,
          there.replace(/{(\w+)}/g, (_, name) => places[name]!),
        ),
      )
    async function save(text: string) {
      const input = page
        .getByLabel(field, { exact: true })
        .or(page.getByPlaceholder(field, { exact: true }))
        .last()
      if (!(await input.isVisible())) await open?.(page)
      await input.fill(text)
      await press(page, button)
    }
    await reopen(page, `/${address}`)

    let arrive = () => {}
    const line = new Promise<void>(resolve => (arrive = resolve))
    await page.route(`**${sends}`, route => line.then(() => route.continue()), { times: 1 })
    await save('旧的说法')
    await page.goBack()
    await page.getByRole('button', { name: '停止等待' }).click()
    await save('新的说法')
    await expect.poll(stored, { timeout: 15_000 }).toContain('新的说法')

    const first = page.waitForResponse(response => response.url().endsWith(sends))
    arrive()
    await first
    await expect.poll(stored).toContain('新的说法')
    expect(await stored()).not.toContain('旧的说法')
  })

test('an item that was put on the shelf stays there, though an older correction comes late', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  const ITEMS = '/client/career/consult-imagetexts/'
  const item = { name: '铝价周报', labels: '行情', content: '正文', thumbnailPath: '/client/storage/fetch/png1.png', status: 1 }
  const { id } = await api(page, token, ITEMS, item)
  const stored = () => api(page, token, `${ITEMS}${id}`)
  await page.request.put('/sandbox/client/career/items', { headers: { satoken: token }, data: { id, status: 1 } })

  let arrive = () => {}
  const line = new Promise<void>(resolve => (arrive = resolve))
  await reopen(page, `/packagePublish/publish/information?mode=edit&id=${id}`)
  await page.getByLabel('标题').fill('铝价月报')
  const isEdit = (url: URL) => url.pathname.endsWith(`${ITEMS}${id}`)
  await page.route(isEdit, (route, request) =>
    request.method() === 'POST' ? line.then(() => route.continue()) : route.fallback(),
  )
  await press(page, '编辑')
  await page.goBack()
  await page.getByRole('button', { name: '停止等待' }).click()
  await page.goto('/#/pages/my/my')
  await page.getByRole('tab', { name: '行业资讯' }).click()
  await page.getByRole('button', { name: '更多' }).click()
  await press(page, '上架')
  await expect(page.getByText('已发布')).toBeVisible({ timeout: 15_000 })

  const first = page.waitForResponse(response => isEdit(new URL(response.url())) && response.request().method() === 'POST')
  arrive()
  await first
  await expect.poll(stored).toMatchObject({ name: '铝价月报', status: 0 })
})

/** One is saved by a form, the other by the editor of a credit file. */
const SHARED = ['a job for which the AI finds people', 'the managers in a credit file, edited together']

for (const { what, prepare, page: address, changes, press: button, there } of RECORDS.filter(({ what }) => SHARED.includes(what)))
  test(`${what}: what another phone has saved outlasts an older copy, too`, async ({ page, browser }) => {
    const phone = newPhone()
    const { token } = await storeSession(page, phone)
    const places: Record<string, string> = { phone, ...(await prepare?.({ page, phone, token })) }
    const fillPlaces = (path: string) => path.replace(/{(\w+)}/g, (_, name) => places[name]!)
    const stored = async () => JSON.stringify(await api(page, token, fillPlaces(there)))
    const elsewhere = await (await browser.newContext()).newPage()
    await storeSession(elsewhere, phone)
    for (const phone of [page, elsewhere]) await reopen(phone, `/${fillPlaces(address)}`)

    let arrive = () => {}
    const line = new Promise<void>(resolve => (arrive = resolve))
    const isFirst = (request: Request) => request.method() !== 'GET' && !!request.postData()?.includes('旧的说法')
    await page.route(/\/sandbox\//, (route, request) => (isFirst(request) ? line.then(() => route.continue()) : route.fallback()))
    await changes[0](page, '旧的说法')
    await press(page, button)
    await page.goBack()
    await page.getByRole('button', { name: '停止等待' }).click()
    await changes[1](elsewhere, '别处的说法')
    await press(elsewhere, button)
    await expect.poll(stored).toContain('别处的说法')
    await changes[0](page, '新的说法')
    await press(page, button)
    await expect.poll(stored).toContain('新的说法')

    const first = page.waitForResponse(response => isFirst(response.request()))
    arrive()
    await first
    await expect.poll(stored).toMatch(/(新的说法.*别处的说法|别处的说法.*新的说法)/)
    await elsewhere.context().close()
  })
