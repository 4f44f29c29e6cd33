import type { Page } from '@playwright/test'
import { breakNext, closeConversationGuide, expect as expectSoon, newPhone, signInByCode, storeSession, test } from './support'

/** Answers take their time. */
const expect = expectSoon.configure({ timeout: 20_000 })
test.describe.configure({ timeout: 90_000 })

const PAGE = '/#/packageQuorvaneai/pages/longConversation/longConversation'
const composer = (page: Page) => page.getByLabel('请输入问题，获取可信决策').first()
const stop = (page: Page) => page.getByRole('button', { name: '停止' })
const answers = (page: Page) => page.getByRole('main').getByRole('article')

async function open(page: Page, phone = newPhone()) {
  await storeSession(page, phone)
  await page.goto(PAGE)
  await closeConversationGuide(page)
  return phone
}

async function ask(page: Page, question: string) {
  await composer(page).fill(question)
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page.getByRole('main').getByText(question, { exact: true })).toBeVisible()
}

/** Chooses a conversation from the history, by the first words of its title. */
async function choose(page: Page, title: string) {
  await page.getByRole('button', { name: '历史对话' }).click()
  await page.getByRole('button', { name: title }).click()
}

async function startAnew(page: Page) {
  await page.getByRole('button', { name: '新建会话' }).click()
  await page.getByRole('button', { name: '确认' }).click()
}

test('a question with deep thinking brings thoughts, references and a result', async ({ page }) => {
  await open(page)
  await page.getByRole('button', { name: '深度思考' }).click()
  await ask(page, '储能市场怎么样？')
  await expect(page.getByText('先看装机规模和价格')).toBeVisible()
  await expect(page.getByText('引用 3 篇资料作为参考')).toBeVisible()
  await expect(page.getByRole('heading', { name: '三点建议' })).toBeVisible()
  await expect(page.getByText('内容由AI生成，仅供参考')).toBeVisible()
  // What is folded open grows downwards, also at the end of the talk.
  const references = page.getByText('引用 3 篇资料作为参考')
  await references.click({ trial: true })
  const { y } = (await references.boundingBox())!
  await references.click()
  await page.waitForTimeout(500)
  expect((await references.boundingBox())!.y).toBe(y)
  await references.click()
  // Web pages open inside the app, suggestions are asked.
  await page.getByRole('button', { name: '列出华东的潜在客户类型' }).click()
  await expect(page.getByText('建议分三步走')).toBeVisible()

  await startAnew(page)
  await expect(page.getByRole('button', { name: '深度思考' })).toHaveAttribute('aria-pressed', 'false')
})

test('a stopped answer stays as it is, and the next question gets its own', async ({ page }) => {
  await open(page)
  await ask(page, '复述：' + '第一个回答。'.repeat(200))
  await expect(answers(page).last()).toContainText('第一个回答。第一个')
  await stop(page).click()
  await ask(page, '复述：第二个回答。')
  await expect(answers(page).last()).toHaveText(/^第二个回答。/)
  const stopped = await answers(page).nth(1).innerText()
  expect(stopped.length).toBeLessThan(900)
  expect(stopped).not.toContain('第二个')

  // Sending while an answer comes takes its place.
  await ask(page, '复述：' + '第三个回答。'.repeat(200))
  await expect(answers(page).last()).toContainText('第三个回答。第三个')
  await ask(page, '复述：第四个回答。')
  await expect(answers(page).last()).toHaveText(/^第四个回答。/)
})

test('whoever asks on gets both answers, each with all that it brings below its own question, also after a restart', async ({
  page,
}) => {
  await open(page)
  const title = `复述：${1000 + (Date.now() % 9000)}`
  await ask(page, title + Array.from({ length: 90 }, (_, i) => `做PPT的第${i}步。`).join(''))
  await expect(answers(page).last()).toContainText('第5步')
  await ask(page, '复述：价格另议。')
  const isInOrder = async () => {
    await expect(answers(page)).toHaveText([/复述/, /第89步/, /支付并生成/, /复述：价格/, /^价格另议/])
    await expect(page.getByText('正在思考中')).toBeHidden()
  }
  await isInOrder()
  await page.reload()
  await closeConversationGuide(page)
  await choose(page, title)
  await isInOrder()
})

test('an answer goes on while another conversation is on the screen', async ({ page }) => {
  await open(page)
  await ask(page, '复述：' + '甲的回答。'.repeat(400))
  await expect(answers(page).last()).toContainText('甲的回答。甲的')
  await startAnew(page)
  await expect(page.getByText('Hi~')).toBeVisible()
  await choose(page, '复述：甲的回答')
  await expect(stop(page)).toBeVisible()
  await expect(answers(page)).toHaveCount(2)

  // Another question takes the channel. The answer before it is found where it belongs.
  await startAnew(page)
  await ask(page, '复述：乙的回答。')
  await expect(answers(page).last()).toHaveText(/^乙的回答。/)
  await choose(page, '复述：甲的回答')
  await expect(answers(page).last()).toHaveText(new RegExp(`^(甲的回答。){400}`), { timeout: 40_000 })
  await expect(page.getByText('乙的回答')).toBeHidden()
})

test('whoever goes back to the tabs in the midst of an answer finds it again at once', async ({ page }) => {
  await open(page)
  await ask(page, '复述：' + '还没说完。'.repeat(200))
  await expect(answers(page).last()).toContainText('还没说完。还没')
  await page.goBack()
  await page.getByRole('button', { name: 'AI', exact: true }).click()
  await expect(answers(page).last()).toHaveText(/^(还没说完。){200}/)
})

test('an answer is still there after a look at the publishing help, in a second page and after a restart', async ({ page }) => {
  await open(page, '13800006688')
  await startAnew(page)
  // The account has other talks.
  const title = `复述：${1000 + (Date.now() % 9000)}`
  await ask(page, title + Array.from({ length: 300 }, (_, i) => `第${i}句。`).join(''))
  await expect(answers(page).last()).toContainText('第3句')
  await page.getByRole('button', { name: '发布' }).click()
  await page.getByRole('button', { name: '行业资讯' }).click()
  await expect(page).toHaveURL(/aiPublish/)
  // Only a page that is not open yet has a use for it.
  await page.evaluate(() => localStorage.setItem('restoreLastLongConversationOnBack', '1'))
  await page.goBack()
  await expect(answers(page)).toHaveCount(2)
  expect(await page.evaluate(() => localStorage.getItem('restoreLastLongConversationOnBack'))).toBeNull()

  await page.evaluate(route => (location.hash = `${route}?autoCreditCompany=`), PAGE.slice(2))
  await choose(page, title)
  await expect(stop(page)).toBeVisible()
  await expect(answers(page).last()).toContainText('第9句')

  await page.reload()
  await closeConversationGuide(page)
  await choose(page, title)
  await expect(answers(page).last()).toContainText('第299句', { timeout: 40_000 })
})

test('an answer survives a lost network', async ({ page, context }) => {
  await open(page)
  const text = Array.from({ length: 200 }, (_, i) => `第${i}句。`).join('')
  await ask(page, `复述：${text}`)
  await expect(answers(page).last()).toContainText('第9句')
  await context.setOffline(true)
  await page.waitForTimeout(1500)
  await context.setOffline(false)
  await expect(answers(page).last()).toContainText(text)

  await context.setOffline(true)
  await ask(page, '有网吗？')
  await expect(answers(page).last()).toContainText('网络连接不可用')
})

test('a question that never went out waits for the user, also over a restart and the end of the session', async ({
  page,
  context,
}) => {
  await open(page)
  await ask(page, '复述：第一个。')
  await expect(answers(page).last()).toHaveText(/^第一个。/)
  await context.setOffline(true)
  await ask(page, '复述：第二个。')
  await expect(answers(page).last()).toContainText('网络连接不可用')
  await context.setOffline(false)
  await startAnew(page)
  await choose(page, '复述：第一个')
  await expect(answers(page).last()).toContainText('重试')

  await startAnew(page)
  let isDeaf = true
  await page.routeWebSocket(/agent\/chat/, socket => void (isDeaf || socket.connectToServer()))
  await page.reload()
  await closeConversationGuide(page)
  await ask(page, '复述：第三个。')
  isDeaf = false
  // The session runs out, and the same user signs in again.
  const { authToken, clientInfo } = await page.evaluate(() => ({ ...localStorage }) as Record<string, string>)
  await breakNext(page, { path: '/login/clientInfo', status: 401 })
  await page.reload()
  await expect(page).toHaveURL(/login\/login/)
  await page.evaluate(session => Object.assign(localStorage, session), { authToken, clientInfo })
  await page.reload()
  await closeConversationGuide(page)
  await expect(page.getByText('复述：第三个。', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(answers(page).last()).toHaveText(/^第三个。/)
  await page.reload()
  await closeConversationGuide(page)
  await expect(page.getByText('复述：第三个。')).toBeHidden()

  const lookAround = async () => {
    await page.goBack()
    await page.getByRole('button', { name: 'AI', exact: true }).click()
  }
  await page.getByRole('button', { name: '生活决策' }).click()
  await expect(composer(page)).toHaveValue('该不该换个城市生活？')
  await lookAround()
  await expect(composer(page)).toHaveValue('')
  await composer(page).fill('写了一半')
  await lookAround()
  await expect(composer(page)).toHaveValue('写了一半')
  await page.reload()
  await expect(composer(page)).toHaveValue('写了一半')
})

test('a question that the line has swallowed can be asked again, and costs no other its answer', async ({ page }) => {
  let isDeaf = false
  let breakLine = () => {}
  await page.routeWebSocket(/agent\/chat/, socket => {
    const server = socket.connectToServer()
    socket.onMessage(message => void (isDeaf || server.send(message)))
    breakLine = () => void socket.close({ code: 1011 })
  })
  await open(page)
  await ask(page, '复述：第一个。')
  await expect(answers(page).last()).toHaveText(/^第一个。/)
  isDeaf = true
  await ask(page, '复述：第二个。')
  await expect(page.getByRole('button', { name: '停止', exact: true })).toBeVisible()
  await ask(page, '复述：第三个。')
  isDeaf = false
  breakLine()
  await expect(answers(page).last()).toHaveText(/^第三个。/)
  await expect(page.getByText('这个问题还没有发出去')).toBeVisible()

  // One that gets lost and is stopped there.
  isDeaf = true
  await page.getByRole('button', { name: '重试' }).click()
  await page.waitForTimeout(500)
  await page.getByRole('button', { name: '停止', exact: true }).click()
  await expect(page.getByRole('main').getByText('已停止生成')).toBeVisible()
  isDeaf = false
  breakLine()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(answers(page).filter({ hasText: '第二个。' })).toBeVisible()
  await startAnew(page)
  await choose(page, '复述：第一个')
  for (const text of ['第一个。', '第二个。', '第三个。']) {
    await expect(answers(page).getByText(text, { exact: true })).toBeVisible()
  }
})

test('what is being written stays, whatever the page is opened for, and nothing opens over it', async ({ page }) => {
  await open(page, '13800006688')
  await page.getByRole('button', { name: '专业PPT' }).click()
  await composer(page).fill('写了一半')
  await page.goBack()
  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await page.getByRole('textbox').first().fill('复述：别处问的。')
  await page.getByRole('button', { name: '发送' }).click()
  await expect(answers(page).last()).toHaveText(/^别处问的。/)
  await expect(composer(page)).toHaveValue('写了一半')
  await expect(page.getByRole('button', { name: '专业PPT' }).last()).toHaveAttribute('aria-pressed', 'true')

  // The secretary's talk comes too late for whoever has begun something.
  await breakNext(page, { path: 'historySession', delay: 8000 })
  await page.reload()
  await closeConversationGuide(page)
  await expect(composer(page)).toHaveValue('写了一半')
  await expect(page.getByRole('button', { name: '生活决策' })).toBeVisible()
  await page.getByRole('button', { name: '深度思考' }).click()
  await composer(page).fill('写完了')
  await page.waitForTimeout(8000)
  await expect(page.getByRole('button', { name: '深度思考' })).toHaveAttribute('aria-pressed', 'true')
  await expect(page.getByText('早上好')).toBeHidden()
})

test('pictures that the agent sends are shown once', async ({ page }) => {
  const phone = await open(page)
  await ask(page, '请给方案配图')
  await expect(page.getByRole('main').getByRole('img')).toHaveCount(2)
  const memoryId = await page.evaluate(() => JSON.parse(localStorage.getItem('currentMemoryId')!))
  await page.request.post('/sandbox/control/agent/push', { data: { phone, memoryId, type: 19 } })
  await page.request.post('/sandbox/control/agent/push', { data: { phone, memoryId, type: 50 } })
  await expect(page.getByRole('main').getByRole('img')).toHaveCount(3)
})

test('answers to the agent that are not stored can be sent again', async ({ page }) => {
  const phone = await open(page)
  await ask(page, '给我一份定制方案')
  const questions = page.getByRole('dialog').filter({ hasText: '补充描述' })
  // Whoever has closed them finds them again below the answer, also after a restart of the app.
  await questions.getByRole('button', { name: '关闭' }).click()
  await page.reload()
  await closeConversationGuide(page)
  await choose(page, '给我一份')
  await page.getByRole('button', { name: '补充描述' }).click()
  await questions.getByRole('button', { name: '园区' }).click()
  await breakNext(page, { path: 'longconversation/save', status: 200 })
  await questions.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('服务器开小差了')).toBeVisible()
  // The session has ended meanwhile.
  await breakNext(page, { path: 'longconversation/save', status: 401 })
  await questions.getByRole('button', { name: '确定' }).click()
  await signInByCode(page, phone)
  await questions.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('我会按这 1 点来准备')).toBeVisible()
  await expect(page.getByRole('heading', { name: '补充描述' })).toBeHidden()
})

test('who runs out of quota is told once', async ({ page }) => {
  const phone = await open(page)
  await ask(page, '我的额度够吗？')
  const warning = page.getByRole('dialog').filter({ hasText: '补充用量即将耗尽' })
  await warning.getByRole('button', { name: '继续对话' }).click()
  await expect(warning).toBeHidden()

  const memoryId = await page.evaluate(() => JSON.parse(localStorage.getItem('currentMemoryId')!))
  const push = (type: number, data?: object) =>
    page.request.post('/sandbox/control/agent/push', { data: { phone, memoryId, type, data } })
  await push(25, { quotaType: 'TOKEN', tokenBase: 0, tokenOther: 470_000, tokenSrc: 1_000_000 })
  await expect(warning).toBeVisible()
  await expect(page.getByText('TOKEN即将耗尽')).toHaveCount(1)
})

test('whoever puts off the question about the quota finds it again below their own', async ({ page }) => {
  await open(page)
  await ask(page, '写一份行业白皮书')
  const question = page.getByRole('dialog').filter({ hasText: '标准用量不足或已用完' })
  await question.getByRole('button', { name: '等刷新再说' }).click()
  await expect(question).toBeHidden()
  await page.getByRole('button', { name: '继续', exact: true }).click()
  await expect(question).toBeVisible()
})

test('the latest choice counts, and a conversation that cannot be loaded changes nothing', async ({ page }) => {
  await open(page)
  for (const name of ['甲', '乙', '丙']) {
    await ask(page, `复述：这是${name}。`)
    await expect(answers(page).last()).toHaveText(new RegExp(`^这是${name}。`))
    await startAnew(page)
  }
  await breakNext(page, { path: 'historySession', delay: 1500 })
  await choose(page, '复述：这是甲')
  await choose(page, '复述：这是乙')
  await expect(answers(page).last()).toHaveText(/^这是乙。/)
  await page.waitForTimeout(1500)
  await expect(answers(page).last()).toHaveText(/^这是乙。/)

  await breakNext(page, { path: 'historySession', status: 500 })
  await choose(page, '复述：这是丙')
  await expect(page.getByText('服务器开小差了')).toBeVisible()
  await ask(page, '复述：还在乙里。')
  await choose(page, '复述：这是乙')
  await expect(page.getByText('还在乙里。', { exact: true })).toBeVisible()
})

test('a question from another page is asked, and nothing is opened over it', async ({ page }) => {
  await storeSession(page, '13800006688')
  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await page.getByRole('textbox').first().fill('复述：来自首页。')
  await page.getByRole('button', { name: '发送' }).click()
  await expect(answers(page).last()).toHaveText(/^来自首页。/)
  await expect(page.getByText('早上好')).toBeHidden()

  // Back from another AI page the user finds their last conversation; with nothing to do here, the secretary.
  await page.evaluate(() => localStorage.setItem('restoreLastLongConversationOnBack', '1'))
  await page.reload()
  await expect(answers(page).last()).toHaveText(/^来自首页。/)
  await page.reload()
  await expect(page.getByText('早上好')).toBeVisible()
})

test('whoever reads further up stays there, whatever comes above or below', async ({ page }) => {
  const contents = Array.from({ length: 300 }, (_, i) => ({
    role: i % 2 ? 'AI' : 'USER',
    content: `第${i}条。\n\n${'话'.repeat((i * 37) % 200)}`,
  }))
  await page.route('**/historySession*', route => route.fulfill({ json: { code: 200, data: { contents, selectedType: 1 } } }))
  await page.addInitScript(() => localStorage.setItem('pendingSelectConversation', '{"id":"7","memoryId":"7"}'))
  await open(page)
  await expect(page.getByText('第299条。')).toBeInViewport()

  const main = page.getByRole('main')
  const topOf = async (text: string) => (await page.getByText(text).boundingBox())!.y
  await ask(page, '复述：' + '长长的回答。'.repeat(300))
  await main.hover()
  await page.mouse.wheel(0, -4000)
  await page.waitForTimeout(500)
  const inSight = await main.evaluate(
    element =>
      [...element.querySelectorAll('article')]
        .find(article => article.getBoundingClientRect().top > 100)!
        .innerText.split('\n')[0]!,
  )
  const top = await topOf(inSight)
  await page.waitForTimeout(2000)
  expect(Math.abs((await topOf(inSight)) - top)).toBeLessThan(2)

  // On the way up every message comes once, in its order, and only those near the screen are drawn.
  for (let i = 0; i < 60; i++) {
    await page.mouse.wheel(0, -1500)
    await page.waitForTimeout(50)
  }
  await expect(page.getByText('第0条。')).toBeInViewport()
  expect(await answers(page).count()).toBeLessThan(80)
  await ask(page, '复述：完')
  await expect(answers(page).last()).toBeInViewport()
})

test("a background task's conversation opens at its card", async ({ page }) => {
  const contents = Array.from({ length: 60 }, (_, i) => ({
    role: i % 2 ? 'AI' : 'USER',
    content: `第${i + 1}条。\n\n${'话'.repeat(90)}`,
  }))
  await page.route('**/executeTaskHistorySession*', route =>
    route.fulfill({ json: { code: 200, data: { contents, memoryId: '7', selectedType: 1 } } }),
  )
  await page.route('**/ai/list*', route =>
    route.fulfill({ json: { code: 200, data: [{ id: 5, memoryId: '7', name: '海报', cardIndex: 40 }] } }),
  )
  await storeSession(page, newPhone())
  await page.goto(`${PAGE}?executeTaskId=5`)
  await closeConversationGuide(page)
  const main = (await page.getByRole('main').boundingBox())!
  await page.waitForTimeout(1000)
  const card = (await page.getByText('第40条。').boundingBox())!
  expect(card.y - main.y).toBeLessThan(60)
})
