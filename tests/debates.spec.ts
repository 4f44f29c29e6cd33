import type { Page } from '@playwright/test'
import {
  ask,
  breakNext,
  closeConversationGuide,
  comeBack,
  composer,
  expect as expectSoon,
  giveBeans,
  newPhone,
  openConversation,
  reopen,
  storeSession,
  test,
} from './support'

/** Debates take their time. */
const expect = expectSoon.configure({ timeout: 30_000 })
test.describe.configure({ timeout: 90_000 })

async function argue(page: Page, topic: string) {
  await page.getByRole('button', { name: '深度辩论' }).click()
  await ask(page, topic)
  await expect(page.getByText('第1轮')).toBeVisible()
}

async function choose(page: Page, title: string) {
  await page.getByRole('button', { name: '历史对话' }).click()
  await page.getByRole('button', { name: title }).click()
}

test('a deep debate goes on through another conversation and a restart, and leaves a report that shows its way', async ({
  page,
}) => {
  await openConversation(page)
  await argue(page, '储能项目现在投不投？')
  await page.getByRole('button', { name: '新建会话' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('Hi~')).toBeVisible()
  await choose(page, '储能项目')
  await expect(page.getByText('连续通过 1/3')).toBeVisible()

  await page.reload()
  await closeConversationGuide(page)
  await choose(page, '储能项目')
  await page.getByText('点击查看辩论验证过程').click()
  await expect(page.getByText('现金流只算到第六个月').first()).toBeVisible()
  await expect(page.getByRole('status').filter({ hasText: '研究完成' })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('heading', { name: '研究报告（已通过辩论验证）' })).toBeVisible()
  await expect(page.getByRole('heading', { name: '三个前提' })).toBeVisible()

  await page.reload()
  await closeConversationGuide(page)
  await choose(page, '储能项目')
  await expect(page.getByText('2轮 · 1次修正')).toBeVisible()
  await page.getByText('点击查看辩论验证过程').click()
  await expect(page.getByText('正方辩论内容需要修正')).toBeVisible()
})

test('a debate asked for on the AI tab can be stopped, another fails, and each needs a topic', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/pages/aiAgentDemo/aiAgentDemo')
  await page.getByRole('button', { name: '深度辩论' }).click()
  await page.getByRole('textbox').first().fill('慢慢论证扩产')
  await page.getByRole('button', { name: '发送' }).click()
  await closeConversationGuide(page)
  await expect(page.getByText('第1轮')).toBeVisible()
  await page.getByRole('button', { name: '停止', exact: true }).click()
  await expect(page.getByText('取消请求已发送')).toBeVisible()
  await expect(page.getByText('研究终止')).toBeVisible()
  await expect(page.getByRole('main').getByText('任务取消')).toBeVisible()

  await composer(page).fill('？？')
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page.getByText('请输入有效文字，不能仅为符号')).toBeVisible()
  await page.setViewportSize({ width: 360, height: 480 })
  await ask(page, '这次会失败，而且题目很长，要写两行才放得下')
  await expect(page.getByRole('main').getByText('创建任务失败')).toBeInViewport()
  await page.getByRole('button', { name: '重试' }).last().click()
  await expect(page.getByText('点击查看辩论验证过程')).toBeInViewport()
})

test('a question that could not be debated is still there after a look elsewhere and a restart', async ({ page }) => {
  await openConversation(page)
  await page.getByRole('button', { name: '深度辩论' }).click()
  await breakNext(page, { path: 'debate/create', status: 500 })
  await ask(page, '要不要开分公司')
  await expect(page.getByText('启动失败')).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: 'AI', exact: true }).click()
  await expect(page.getByText('要不要开分公司')).toBeVisible()
  await page.reload()
  await closeConversationGuide(page)
  await expect(page.getByText('这个问题还没有发出去')).toBeVisible()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByText('第1轮')).toBeVisible()
})

test('two AIs argue about a report while the user talks on, and are found finished with their plan', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.addInitScript(() => localStorage.setItem('quorvaneMode', '"deep-decision"'))
  await page.goto('/#/packageQuorvaneai/pages/generateContent/generateContent?type=aiAgentReport')
  const field = page.getByPlaceholder('请输入您想要咨询的问题...').first()
  await field.fill('储能市场该不该进？')
  await page.getByRole('button', { name: '发送' }).click()
  await page.getByRole('button', { name: '分析报告' }).click()
  await page.getByText('如果你想要深入了解').click()
  await expect(page.getByText('样板失败时谁来承担损失')).toBeVisible()
  await page.getByRole('button', { name: '收起辩论' }).click()

  await field.fill('复述：与辩论无关。')
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page.getByRole('main').getByText('与辩论无关。', { exact: true })).toBeVisible()
  await comeBack(page)
  await page.getByRole('button', { name: '决策PK' }).click()
  await expect(page.getByText('反方表示认同对方方案，辩论自然结束。')).toBeVisible()
  await expect(page.getByText('经过3轮精彩辩论')).toBeVisible()
  await expect(page.getByText('最终方案')).toBeVisible()
  await expect(page.getByText('先签意向书，锁定资源')).toBeVisible()

  // The way that led there leads back to it.
  await page.getByRole('button', { name: '收起辩论' }).click()
  await page.getByText('如果你想要深入了解').click()
  await expect(page.getByText('最终方案').last()).toBeVisible()
})

test('a debate waits where the quota ends, goes on once there is more, and tells what its next words cost', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await giveBeans(page, token, 20)
  const debate = 'packageDecision/pages/debate/debate?initialMessage='
  await reopen(page, debate + encodeURIComponent('扩产，直到资金耗尽'))
  await page.getByRole('button', { name: '开始辩论' }).click()
  await expect(page.getByText('TOKEN已耗尽')).toBeVisible()
  await expect(page.getByText('正方', { exact: true })).toBeHidden()
  for (const name of ['继续', '立即充值', '立刻支付', '确定']) await page.getByRole('button', { name, exact: true }).click()
  await expect(page.getByText('充值成功')).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: '继续', exact: true }).click()
  await expect(page.getByText('损失上限是首期投入的')).toBeVisible()
  await expect(page.getByText('样板失败时谁来承担损失')).toHaveCount(1)

  await reopen(page, debate + encodeURIComponent('向会员收费'))
  await page.getByRole('button', { name: '开始辩论' }).click()
  await expect(page.getByText('这个回答需要 3.00 金豆')).toBeVisible()
})
