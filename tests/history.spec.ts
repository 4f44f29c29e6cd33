import type { Page } from '@playwright/test'
import { ask, breakNext, composer, expect, hold, openConversation, test } from './support'

const openDrawer = (page: Page) => page.getByRole('button', { name: '历史对话' }).click()
const talk = (page: Page, title: string) => page.getByRole('button', { name: title })

async function remove(page: Page, title: string) {
  await hold(page, talk(page, title))
  await page.getByRole('menuitem', { name: '删除' }).click()
  await page.getByRole('dialog', { name: '确认删除' }).getByRole('button', { name: '删除' }).click()
}

async function hearAnswer(page: Page, question: string) {
  await ask(page, question)
  await expect(page.getByText('内容由AI生成，仅供参考')).toBeVisible()
}

test('talks are searched, renamed and deleted while a task runs', async ({ page }) => {
  const { token, accountId } = await openConversation(page)
  await hearAnswer(page, '复述：冷链融资')
  await page.getByRole('button', { name: '新建会话' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await hearAnswer(page, '复述：铝材报价')
  await page.request.post('/sandbox/ai/longconversation/generateFile', {
    headers: { satoken: token },
    data: { memoryId: '1', type: '3', name: '融资计划书' },
  })

  // The notice of the finished file may cover what is pressed next.
  const notice = page.getByRole('status').filter({ hasText: '融资计划书' })
  await page.addLocatorHandler(notice, () => notice.getByRole('button', { name: '关闭' }).click())

  await openDrawer(page)
  await page.getByText('创作记录').click()
  await expect(page.getByRole('button', { name: /融资计划书.*生成中.*%/ })).toBeVisible()
  await page.getByText('对话记录').click()

  await page.getByPlaceholder('搜索对话').fill('冷链')
  await expect(talk(page, '铝材报价')).toBeHidden()
  await hold(page, talk(page, '冷链融资'))
  await page.getByRole('menuitem', { name: '重命名' }).click()
  const name = page.getByPlaceholder('请输入新的名称')
  await name.fill('  ')
  await page.getByRole('button', { name: '确定' }).click()
  await name.fill('冷链 A 轮')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(talk(page, '冷链 A 轮')).toBeVisible()

  await page.getByPlaceholder('搜索对话').fill('')
  await breakNext(page, { path: 'deletes', accountId, status: 500 })
  await remove(page, '铝材报价')
  await expect(page.getByText('服务器开小差了')).toBeVisible()
  await expect(talk(page, '铝材报价')).toBeVisible()
  await remove(page, '铝材报价')
  await expect(talk(page, '铝材报价')).toBeHidden()

  await page.getByText('创作记录').click()
  await expect(page.getByRole('button', { name: /融资计划书.*已完成/ })).toBeVisible({ timeout: 15_000 })
  // The talk on the page went with its entry.
  await page.mouse.click(380, 400)
  await expect(page.getByText('Hi~')).toBeVisible()
})

test('a history that did not come says so, and a quota that cannot be read is not made up', async ({ page }) => {
  const { accountId } = await openConversation(page)
  await breakNext(page, { path: 'clientInfo', accountId, status: 500, times: 100 })
  await breakNext(page, { path: 'conversation-log/list', accountId, status: 500 })
  await openDrawer(page)
  await expect(page.getByText('内容加载失败')).toBeVisible()
  await expect(page.getByRole('button', { name: /标准用量 -- .*补充用量 --/ })).toBeVisible()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByText('无对话记录')).toBeVisible()
})

test('a setting of the secretary that was not saved says so and is sent again', async ({ page, context }) => {
  const { accountId } = await openConversation(page, '13800006688')
  await openDrawer(page)
  await page.getByRole('button', { name: '主动式AI设置' }).click()
  const name = page.getByRole('textbox', { name: '称呼' })
  const follows = page.getByRole('switch', { name: '偏好监听' })
  // The account is there before and after this test.
  const newName = `林总 ${Date.now()}`
  const followed = await follows.isChecked()
  await breakNext(page, { path: 'heartbeat/settings', accountId, body: { code: 500, msg: '暂时无法保存' } })
  await name.fill(newName)
  await name.blur()
  await expect(page.getByText('修改还没有保存到服务器')).toBeVisible()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByText('修改还没有保存到服务器')).toBeHidden()

  await context.setOffline(true)
  await follows.click()
  await expect(page.getByText('修改还没有保存到服务器')).toBeVisible()
  await context.setOffline(false)
  await expect(page.getByText('修改还没有保存到服务器')).toBeHidden()

  const sheet = page.getByRole('dialog', { name: '主动式AI设置' })
  await page.getByRole('textbox', { name: '兴趣' }).fill('新材料')
  await sheet.getByRole('button', { name: '关闭' }).click()
  await expect(sheet).toBeHidden()

  await page.reload()
  await page.getByRole('button', { name: '关闭' }).click()
  await openDrawer(page)
  await page.getByRole('button', { name: '主动式AI设置' }).click()
  await expect(name).toHaveValue(newName)
  await expect(follows).toBeChecked({ checked: !followed })
})

test('a question about a company is written by its name, a legal check waits for its document', async ({ page }) => {
  await openConversation(page)
  const send = page.getByRole('button', { name: '发送' })
  const chooseCredit = () => page.getByRole('list', { name: '决策场景' }).getByRole('button', { name: '信用决策' }).click()
  await chooseCredit()
  await expect(send).toBeHidden()
  await page.getByPlaceholder('企业名称').fill('恒锐')
  await page.getByRole('button', { name: '新建会话' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await expect(composer(page)).toHaveValue('')
  await chooseCredit()
  await page.getByPlaceholder('企业名称').fill('恒锐铝业')
  await send.click()
  await expect(page.getByRole('main').getByText('帮我查一下「恒锐铝业」的信用信息', { exact: true })).toBeVisible()
  await expect(composer(page)).toBeVisible()

  await page.getByRole('button', { name: '法务合规' }).click()
  await expect(composer(page)).toHaveValue('请帮我检查一下这份文档有没有法律风险')
  await send.click()
  await expect(page.getByText('请先上传法务合规文件')).toBeVisible()
})

test('the page follows the new name of its talk', async ({ page }) => {
  await openConversation(page)
  await hearAnswer(page, '复述：冷链融资')
  await openDrawer(page)
  await hold(page, talk(page, '复述：冷链融资'))
  await page.getByRole('menuitem', { name: '重命名' }).click()
  await page.getByPlaceholder('请输入新的名称').fill('冷链 A 轮')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByRole('heading', { name: '冷链 A 轮' })).toBeVisible()
})

/** The question does not go out, the app starts anew, and the user looks into the history. */
async function askWithoutLine(page: Page, question: string) {
  await page.context().setOffline(true)
  await page.getByLabel('请输入您想要咨询的问题').first().fill(question)
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page.getByRole('button', { name: '重试' })).toBeVisible()
  await page.context().setOffline(false)
  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await page.reload()
  await openDrawer(page)
}

const PAGES_THAT_ASK: [string, string, string][] = [
  ['a research', 'packagePublish/publish/researchDebate', '继续沟通'],
  ['what a company tells', 'packageQuorvaneai/pages/completeEnterpriseInfo/completeEnterpriseInfo', '内容由AI生成'],
  ['what is to be published', 'packagePublish/publish/aiPublish', '已收到您发送的信息'],
  ['a presentation', 'packageQuorvaneai/pages/generateContent/generateContent?type=aiAgentPpt', '内容由AI生成'],
]
for (const [what, address, answer] of PAGES_THAT_ASK) {
  test(`${what} that had no line waits in the history, and is asked on its own page`, async ({ page }) => {
    await openConversation(page)
    await page.evaluate(to => (location.hash = `#/${to}`), address)
    await page.waitForLoadState('networkidle')
    await askWithoutLine(page, '复述：苏州的仓库')
    await talk(page, '复述：苏州的仓库').click()
    await expect(page).toHaveURL(new RegExp(address.split('?')[0]!))
    await expect(page.getByText('这个问题还没有发出去')).toBeVisible()
    await page.getByRole('button', { name: '重试' }).click()
    await expect(page.getByText(answer).last()).toBeAttached()
    await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
    await openDrawer(page)
    await expect(page.getByText('还没有发出去')).toBeHidden()
  })
}

test('a later question that had no line is asked on its own page too, also from the entry of its talk', async ({ page }) => {
  await openConversation(page)
  await page.evaluate(() => (location.hash = '#/packageQuorvaneai/pages/completeEnterpriseInfo/completeEnterpriseInfo'))
  const field = page.getByLabel('请输入您想要咨询的问题').first()
  await field.fill('复述：苏州')
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page.getByText('内容由AI生成').last()).toBeVisible()
  await askWithoutLine(page, '复述：无锡的车队')
  await talk(page, '复述：苏州').click()
  await expect(page).toHaveURL(/completeEnterpriseInfo/)
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByText('无锡的车队', { exact: true })).toBeVisible()
})
