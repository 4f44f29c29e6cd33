import {
  breakNext,
  chooseFile,
  closeConversationGuide,
  expect,
  newPerson,
  newPhone,
  signInByCode,
  storeSession,
  test,
} from './support'

const TAB = '/#/pages/aiAgentDemo/aiAgentDemo'

test('a question goes to the long conversation with its scene, files and mode', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(TAB)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await button('决策场景').click()
  await page.getByRole('option', { name: '生活决策' }).click()
  await page.getByLabel('核心问题').fill('搬不搬家')
  // A restart of the app takes nothing of it.
  await page.reload()
  await button('深度思考').click()
  await button('深度辩论').click()
  await expect(button('深度思考')).toHaveAttribute('aria-pressed', 'false')
  await button('深度思考').click()
  await button('更多功能').click()
  await chooseFile(page, () => button('相册').click(), 'sandbox/files/png1.png')
  await expect(page.getByText('成功上传1张图片')).toBeVisible()
  await page.getByLabel('请输入问题，获取可信决策').fill('离学校近')
  await button('发送').click()

  await closeConversationGuide(page)
  const asked = page.getByRole('main').getByRole('article').filter({ hasText: '核心问题：搬不搬家' })
  await expect(asked.first()).toContainText('离学校近')
  await expect(asked.first().getByRole('img')).toBeVisible()
  await expect(button('深度思考').last()).toHaveAttribute('aria-pressed', 'true')
  await expect(button('决策场景').last()).toHaveAttribute('aria-pressed', 'true')
})

test('a legal check needs its document, other documents go ahead', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.goto(TAB)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await button('法务合规').click()
  await button('发送').click()
  await expect(page.getByText('请先上传法务合规文件')).toBeVisible()
  await chooseFile(page, () => button('上传文档').click(), 'sandbox/files/wendang.pdf')
  await expect(button('移除 wendang.pdf')).toBeVisible()
  await button('法务合规').click()
  await expect(page.getByRole('textbox').first()).toHaveValue('')

  await page.getByRole('textbox').first().fill('总结一下')
  await button('更多功能').click()
  await breakNext(page, { accountId, path: '/storage/upload', status: 500 })
  await chooseFile(page, () => button('文档和合同').click(), 'sandbox/files/产品手册.pdf')
  await button('重试').click()
  await closeConversationGuide(page)
  await expect(button('移除 产品手册.pdf')).toBeVisible()
  await expect(button('移除 wendang.pdf')).toBeHidden()
  await page.goBack()
  await expect(page).toHaveURL(/aiAgentDemo/)
  await expect(page.getByRole('textbox').first()).toHaveValue('总结一下')
})

test('a further question of a legal check goes out without a document', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(TAB)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await button('法务合规').click()
  await chooseFile(page, () => button('上传文档').click(), 'sandbox/files/wendang.pdf')
  await expect(button('移除 wendang.pdf')).toBeVisible()
  await button('发送').click()
  await closeConversationGuide(page)
  await page.goBack()
  await expect(page).toHaveURL(/aiAgentDemo/)
  await page.getByRole('textbox').first().fill('第二个问题')
  await button('发送').first().click()
  await expect(page.getByRole('article').filter({ hasText: '第二个问题' }).first()).toBeVisible()
})

test('the question of a visitor waits until they have signed in', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/')
  await expect(page.getByText('欢迎使用')).toBeVisible()
  await page.evaluate(address => (location.hash = address), TAB.slice(1))
  await page.getByRole('textbox').first().fill('复述：欢迎')
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page).toHaveURL(/longConversation/)
  await expect(page.getByRole('button', { name: '去登录' }).last()).toBeVisible()
  await page.goBack()
  await page.getByRole('textbox').first().fill('再会')
  await page.getByRole('button', { name: '发送' }).first().click()

  const phone = await newPerson(page)
  await page.getByRole('button', { name: '去登录' }).last().click()
  await signInByCode(page, phone)
  await expect(page.getByRole('article').last()).toContainText(/欢迎\s*再会/)
})

test('what a visitor writes is theirs once they sign in, and after a restart nothing goes out by itself', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/')
  await expect(page.getByText('欢迎使用')).toBeVisible()
  await page.evaluate(address => (location.hash = address), TAB.slice(1))
  const field = page.getByRole('textbox').first()
  await field.fill('复述：已发送')
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page).toHaveURL(/longConversation/)
  await page.goBack()
  await field.fill('写了一半')
  await page.reload()
  await signInByCode(page, newPhone())
  await expect(page).toHaveURL(/guideProfile/)
  await page.goto('/#/packageQuorvaneai/pages/longConversation/longConversation')
  await page.getByRole('button', { name: '跳过' }).click()
  await expect(page.getByRole('textbox').last()).toHaveValue('写了一半\n复述：已发送')
})
