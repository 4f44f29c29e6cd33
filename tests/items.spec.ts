import { breakNext, expect, openConversation, newPhone, storeSession, test } from './support'

test('a stranger browses the market and is asked to sign in for the rest', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto('/')
  // Whoever goes back from the sign-in page comes to the market.
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page.getByRole('heading', { name: '6063 工业铝型材现货' })).toBeVisible()
  await page.getByRole('tab', { name: '产品交易' }).click()
  await expect(page.getByRole('heading', { name: '注册会展策划师春季班' })).toBeHidden()
  await page.getByRole('button', { name: '我的收藏' }).click()
  await expect(page.getByText('请先登录')).toBeVisible()
  await page.getByRole('button', { name: '去登录' }).click()
  await expect(page.getByRole('heading', { name: '登录' }).first()).toBeVisible()
})

test('an advertised item opens at the first look at the home page, but not on the way back from the AI', async ({ page }) => {
  await openConversation(page)
  const advertise = () => page.evaluate(() => localStorage.setItem('needMarketingRedirect', 'true'))
  await advertise()
  await page.getByRole('button', { name: '返回' }).first().click()
  await expect(page).toHaveURL(/pages\/home\/home/)
  await page.waitForTimeout(1000)
  await expect(page).toHaveURL(/pages\/home\/home/)
  await advertise()
  await page.reload()
  await expect(page).toHaveURL(/packageDetails/)
})

test('what comes late for one channel never stands in another, and a failure can be tried again', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.goto('/#/pages/home/home')
  await expect(page.getByRole('heading', { name: '6063 工业铝型材现货' })).toBeVisible()
  await breakNext(page, { path: '/client/career/items', accountId, delay: 1500 })
  await page.getByRole('tab', { name: '投融资' }).click()
  await page.getByRole('tab', { name: '找合伙' }).click()
  await expect(page.getByRole('heading', { name: '跨境独立站找运营合伙人' })).toBeVisible()
  await page.waitForTimeout(1600)
  await expect(page.getByRole('heading', { name: '工业视觉检测 A 轮融资' })).toHaveCount(0)

  await breakNext(page, { path: '/client/career/items', accountId, status: 500 })
  await page.getByRole('tab', { name: '会展招商' }).click()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByRole('heading', { name: '2027 国际新材料展招展' })).toBeVisible()
})

test('channels are rearranged; only what the server has accepted counts', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/pages/home/home')
  await page.getByRole('button', { name: '频道管理' }).click()
  const mine = page.getByRole('heading', { name: /我的频道/ }).locator('..')
  await mine.getByRole('button', { name: '投融资' }).click()
  await page.goBack()
  await page.getByRole('button', { name: '继续填写' }).click()
  await mine.getByRole('button', { name: '会展招商' }).click({ trial: true })

  // A long press takes a channel up; letting go removes nothing.
  const touch = await page.context().newCDPSession(page)
  const middleOf = async (name: string) => {
    const { x, y, width, height } = (await mine.getByRole('button', { name }).boundingBox())!
    return { x: x + width / 2, y: y + height / 2 }
  }
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [await middleOf('会展招商')] })
  await page.waitForTimeout(700)
  await touch.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [await middleOf('推荐')] })
  await touch.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [await middleOf('政府招商')] })
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await expect(mine.getByRole('button').nth(0)).toHaveText('推荐')
  await expect(mine.getByRole('button').nth(1)).toHaveText('会展招商')

  await breakNext(page, { path: '/guide/career/options', body: { code: 500, msg: '频道暂时不能保存' } })
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('频道暂时不能保存').first()).toBeVisible()
  expect(await page.evaluate(() => localStorage.getItem('homeChannels') ?? '')).not.toContain('会展招商","政府招商')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByRole('tab').nth(1)).toHaveText('会展招商')
  await expect(page.getByRole('tab', { name: '投融资' })).toHaveCount(0)
})

test('search finds companies and items, and remembers what was looked for', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/pages/home/home')
  await page.getByRole('button', { name: '请输入你想要查询的合作' }).click()
  const field = page.locator('input:not([readonly])')
  await field.fill('铝型材')
  await expect(page.getByText('江苏恒铝型材股份有限公司')).toBeVisible()
  await field.press('Enter')
  await expect(page.getByRole('heading', { name: '6063 工业铝型材现货' }).last()).toBeVisible()
  await expect(field).not.toBeFocused()

  // Whoever types on still sees, and scrolls through, what was searched for.
  await field.fill('业')
  await page.getByRole('button', { name: '搜索', exact: true }).click()
  const results = page.getByRole('main').last()
  await results.getByRole('link').nth(9).waitFor()
  const searched = new Set<string | null>()
  page.on('request', request => {
    const { searchParams } = new URL(request.url())
    if (Number(searchParams.get('pageNum')) > 1) searched.add(searchParams.get('name'))
  })
  await field.fill('业务')
  await expect(async () => {
    await results.evaluate(list => list.scrollTo(0, list.scrollHeight))
    await expect(results.getByText('哎呀,已经到底了啊')).toBeVisible({ timeout: 200 })
  }).toPass()
  expect(searched).not.toContain('业务')

  await field.fill('没有的东西')
  await page.getByRole('button', { name: '搜索', exact: true }).click()
  await expect(page.getByRole('heading', { name: '未找到相关内容' })).toBeVisible()
  await page.getByRole('button', { name: '清空' }).click()
  await page.getByRole('button', { name: '铝型材', exact: true }).click()
  await expect(page.getByRole('heading', { name: '6063 工业铝型材现货' }).last()).toBeVisible()
})

test('whoever comes back finds the list where it was, and what they have liked', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/pages/home/home')
  const tile = page.getByRole('heading', { name: '精密齿轮来图加工', level: 3 })
  await page.getByRole('link').first().hover()
  // Only what is near the screen stands in the list: a longer step might pass the tile by. A wheel turns on for a moment.
  await expect(async () => {
    if (!(await tile.count())) await page.mouse.wheel(0, 400)
    await page.waitForTimeout(150)
    await tile.evaluate(element => element.scrollIntoView({ block: 'center' }), undefined, { timeout: 100 })
    // A new page of the list is drawn for a moment wherever it stands.
    await expect(tile).toBeInViewport({ timeout: 300 })
  }).toPass({ intervals: [0] })
  const placeOf = async () => (await tile.boundingBox())?.y ?? NaN
  // Pictures above may still be coming.
  let y = NaN
  await expect.poll(async () => y - (y = await placeOf()), { intervals: [300] }).toBe(0)
  const isBack = () => expect.poll(async () => Math.abs((await placeOf()) - y)).toBeLessThan(1)

  await tile.click()
  await expect(page.getByText('模数 0.5–8').first()).toBeVisible()
  const like = page.getByRole('main').last().getByRole('button', { name: /^点赞/ }).first()
  await like.click()
  await expect(page.getByText('操作成功')).toBeVisible()
  const likes = await like.innerText()
  await page.goBack()
  await isBack()
  const liked = page.getByRole('link').filter({ has: tile }).getByRole('button', { name: /^点赞/ })
  await expect(liked).toHaveAttribute('aria-pressed', 'true')
  await expect(liked).toHaveText(likes)
  await page.getByRole('button', { name: '请输入你想要查询的合作' }).click()
  await page.getByText('猜你想搜').waitFor()
  await page.goBack()
  await isBack()
  await page.getByRole('button', { name: '我的', exact: true }).click()
  await expect(tile).toBeHidden()
  await page.getByRole('button', { name: '商务', exact: true }).click()
  await isBack()
})

test('what is collected stands in the collection until it is taken out', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/pages/home/home')
  const item = page.getByRole('main').last().getByRole('heading', { name: '骨瓷咖啡杯礼盒', level: 3 })
  await item.click()
  await page.getByRole('button', { name: /^收藏/ }).click()
  await expect(page.getByRole('button', { name: /^收藏/ })).toHaveAttribute('aria-pressed', 'true')
  await page.goBack()
  await page.getByRole('button', { name: '我的收藏' }).click()
  await page.getByRole('heading', { name: '我的收藏' }).waitFor()
  await item.click()
  await page.getByRole('button', { name: /^收藏/ }).click()
  await expect(page.getByRole('button', { name: /^收藏/ })).toHaveAttribute('aria-pressed', 'false')
  await page.goBack()
  await expect(page.getByText('暂无收藏项目')).toBeVisible()
})
