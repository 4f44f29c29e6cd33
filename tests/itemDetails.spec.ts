import { breakNext, comeBack, expect, newPerson, newPhone, signInByCode, storeSession, test } from './support'

const BIDDING = '/#/packageDetails/details/biddingDetail?id=5007'

test('a reader likes, comments, answers and deletes; what the server refuses is not shown', async ({ page }) => {
  const phone = newPhone()
  const question = `请问接受联合体投标吗？我是 ${phone}`
  const answer = `我也想知道，${phone}`
  await storeSession(page, phone)
  // Nobody else likes this one.
  await page.goto(BIDDING.replace('5007', '5039'))
  const like = page.getByRole('button', { name: '点赞' }).first()
  const likes = Number(await like.textContent())
  await breakNext(page, { path: '/interactives/saveData', body: { code: 200, msg: '点赞太频繁' } })
  await like.click()
  await expect(page.getByText('点赞太频繁')).toBeVisible()
  await expect(like).toHaveText(String(likes))
  await like.click()
  await expect(like).toHaveText(String(likes + 1))

  await page.getByRole('button', { name: '说说你的想法' }).click()
  const field = page.getByRole('textbox')
  await field.fill(question)
  await breakNext(page, { path: '/career/comments/', status: 500 })
  await field.press('Enter')
  await expect(page.getByText('服务器开小差了')).toBeVisible()
  await expect(field).toHaveValue(question)
  // The key and the button, as fast as a finger can.
  await field.press('Enter')
  await field.press('Enter')
  const mine = page.getByRole('article').filter({ hasText: question })
  await expect(mine).toHaveCount(1)

  const other = page.getByRole('article').filter({ hasText: '请问可以先寄样品吗？' }).first()
  // It is the oldest: what other flows have said here may stand on the pages before it.
  await expect(async () => {
    await page.getByRole('article').last().scrollIntoViewIfNeeded()
    await expect(other).toBeVisible({ timeout: 200 })
  }).toPass()
  await other.getByRole('button', { name: '回复' }).first().click()
  await expect(field).toHaveAttribute('placeholder', /^回复 @/)
  await field.fill(answer)
  await page.getByRole('button', { name: '说说你的想法' }).click()
  await expect(field).toHaveAttribute('placeholder', '说说你的想法...')
  await other.getByRole('button', { name: '回复' }).first().click()
  await breakNext(page, { path: '/career/comments/', delay: 400 })
  await page.getByRole('button', { name: '回复', exact: true }).last().click()
  await expect(other.getByText(answer)).toBeVisible()
  await expect(page.getByRole('button', { name: '聊一聊' })).toBeVisible()

  await mine.getByRole('button', { name: '更多' }).click()
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('dialog').filter({ hasText: '确认删除' }).getByRole('button', { name: '删除' }).click()
  await expect(mine).toHaveCount(0)
})

test('a like whose answer is lost counts, on the page and in the list', async ({ page }) => {
  await storeSession(page, newPhone())
  const loseAnswer = () =>
    page.route('**/interactives/saveData', async route => (await route.fetch(), route.abort()), { times: 1 })
  for (const [address, name] of [
    ['/#/pages/home/home', '点赞'],
    [BIDDING, '点赞'],
    [BIDDING, '收藏'],
  ] as const) {
    await page.goto(address)
    const button = page.getByRole('button', { name }).first()
    await loseAnswer()
    await button.click()
    await expect(page.getByText('操作失败')).toBeVisible()
    await expect(button).toHaveAttribute('aria-pressed', 'true')
  }
})

test('a comment is reported, and the user comes back to it', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.goto(BIDDING)
  await page.getByRole('article').first().getByRole('button', { name: '更多' }).click()
  await expect(page.getByRole('button', { name: '删除' })).toHaveCount(0)
  await page.getByRole('button', { name: '举报' }).click()
  await page.getByText('垃圾广告').click()
  await breakNext(page, { path: '/comment/report', accountId, status: 500 })
  await page.getByRole('button', { name: '提交举报' }).click()
  await expect(page.getByText('服务器开小差了')).toBeVisible()
  // A server that broke down may have taken it all the same.
  await page.getByRole('button', { name: '提交举报' }).click()
  await page.getByRole('button', { name: '再次提交' }).click()
  await expect(page.getByText('举报成功')).toBeVisible()
  await expect(page.getByRole('heading', { name: '六轴机器人 40 台集中采购' })).toBeVisible()
})

test('a stranger reads an item; what others wrote into it does no harm', async ({ page }) => {
  const hostile = '<img src=x onerror="window.hurt=1"><a href="javascript:window.hurt=1">点我</a><b>说明</b>'
  await page.route('**/career/bidding-procurements/5007', async route => {
    const answer = await (await route.fetch()).json()
    answer.data.fetchText = Buffer.from(hostile).toString('base64')
    answer.data.attachmentUrl = '{"url":"file:///data/secret.pdf","name":"../../secret.pdf"}'
    await route.fulfill({ json: answer })
  })
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto(BIDDING)
  await page.getByText('点我').click()
  await expect(page.getByText('说明', { exact: true })).toBeVisible()
  expect(await page.evaluate(() => 'hurt' in window)).toBe(false)
  await expect(page.getByText('secret.pdf')).toHaveCount(0)
  await page.getByRole('button', { name: '聊一聊' }).click()
  await expect(page.getByText('请先登录')).toBeVisible()
  await expect(page.getByText('请先登录')).toBeHidden()
  await page.getByRole('button', { name: '分享' }).click()
  await page.getByRole('button', { name: '更多' }).last().click()
  await page.getByRole('button', { name: '举报' }).click()
  await expect(page.getByText('请先登录')).toBeVisible()

  // The tabs stay in sight while one reads, and leave the way back free.
  await page.getByRole('tab', { name: '留言评论' }).click()
  await expect(page.getByRole('button', { name: '分享' })).not.toBeInViewport()
  await page.getByRole('article').first().click({ trial: true })
  await page.getByRole('button', { name: '返回' }).click({ trial: true })
})

test('each film keeps its own words, counts and comments, however fast one swipes', async ({ page }) => {
  await storeSession(page, newPhone())
  // The first film is told of late, the others at once.
  await page.route('**/career/items?*consult_video*', async route => {
    const answer = await (await route.fetch()).json()
    const row = answer.rows.find(({ id }: { id: number }) => id === 5001)
    const more = Array.from({ length: 4 }, (_, i) => ({ ...row, id: 9000 + i, name: `短片 ${i}` }))
    await route.fulfill({ json: { ...answer, rows: [more[0], row, ...more.slice(1)] } })
  })
  await page.route('**/career/consult-videos/900*', async route => {
    const id = Number(new URL(route.request().url()).pathname.split('/').at(-1))
    if (id === 9001) await new Promise(resolve => setTimeout(resolve, 1500))
    const data = { id, name: `短片 ${id - 9000}`, videoPath: '/static/loading.mp4', interaction: { likeCount: id } }
    await route.fulfill({ json: { code: 200, data } })
  })
  await page.goto('/#/packageDetails/details/consultVideoDetail?id=5001')
  const inSight = page.locator('section').filter({ has: page.locator('h1') })
  await expect(page.getByRole('heading', { name: '一分钟看懂柔性装配线' })).toBeInViewport()
  expect(await page.locator('video').count()).toBeLessThanOrEqual(3)

  const discuss = (film: string) => inSight.filter({ hasText: film }).getByRole('button', { name: '留言评论' }).click()
  const comment = page.getByRole('dialog').getByRole('textbox')
  await discuss('柔性装配线')
  await comment.fill('节拍是多少')
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()

  const strip = page.locator('.snap-y')
  const swipeTo = (index: number) => strip.evaluate((element, i) => element.scrollTo(0, i * element.clientHeight), index)
  await swipeTo(2)
  await swipeTo(3)
  await expect(page.getByRole('heading', { name: '短片 2' })).toBeInViewport()
  await page.waitForTimeout(1600)
  await expect(inSight.filter({ hasText: '短片 2' }).getByRole('button', { name: '点赞' })).toHaveText('9.0K')
  expect(await page.locator('video').count()).toBeLessThanOrEqual(3)

  await discuss('短片 2')
  await page.getByRole('button', { name: '继续填写' }).click()
  await expect(comment).toHaveValue('节拍是多少')
})

test('whoever sees a film can reach the person who has published it', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packageDetails/details/consultVideoDetail?id=5001')
  await page.getByRole('button', { name: '赵启明' }).click()
  await expect(page).toHaveURL(/friendDetail/)
  await expect(page.getByRole('heading', { name: '赵启明' })).toBeVisible()
})

test('a film goes on when its reader comes back, unless they have stopped it', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packageDetails/details/consultVideoDetail?id=5001')
  const film = page.locator('video').first()
  // A neighbour has the same button.
  const press = (name: string) => page.locator('section').first().getByRole('button', { name }).click()
  const expectPaused = (isPaused: boolean) => expect(film).toHaveJSProperty('paused', isPaused)
  await expectPaused(false)
  // The phone stops it for a call.
  await film.evaluate((video: HTMLVideoElement) => video.pause())
  await press('播放')
  await expectPaused(false)
  await press('暂停')
  await expectPaused(true)
  await comeBack(page)
  await page.waitForTimeout(300)
  await expectPaused(true)
  await press('播放')
  await comeBack(page)
  await expectPaused(false)
})

test('a like made while the item is read again stays', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(BIDDING)
  const like = page.getByRole('button', { name: '点赞' }).first()
  let readings = 0
  await page.route('**/bidding-procurements/5007', async route => {
    const response = await route.fetch()
    if (!readings++) await new Promise(resolve => setTimeout(resolve, 2000))
    await route.fulfill({ response }).catch(() => undefined)
  })
  await page.getByRole('button', { name: '说说你的想法' }).click()
  await page.getByRole('textbox').fill('请问什么时候开标？')
  await page.getByRole('textbox').press('Enter')
  await expect.poll(() => readings).toBe(1)
  await like.click()
  await expect.poll(() => readings).toBeGreaterThan(1)
  await page.waitForTimeout(2000)
  await expect(like).toHaveAttribute('aria-pressed', 'true')
})

test('whoever was sent an item reads it, signs in and goes on reading', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('onboardingState', '"COMPLETED"'))
  await page.goto(BIDDING)
  const like = page.getByRole('button', { name: '点赞' }).first()
  await expect(like).toBeVisible()
  await page.getByRole('button', { name: '去登录' }).click()
  await signInByCode(page, await newPerson(page))
  await expect(page).toHaveURL(/biddingDetail\?id=5007/)
  await expect(page.getByRole('button', { name: '去登录' })).toBeHidden()
  await like.click()
  await expect(like).toHaveAttribute('aria-pressed', 'true')
})

test('whoever has to sign in again, or is new here, comes back to the item', async ({ page }) => {
  const phone = await newPerson(page)
  await storeSession(page, phone)
  await page.goto(BIDDING)
  const like = page.getByRole('button', { name: '点赞' }).first()
  await expect(like).toBeVisible()
  await breakNext(page, { path: '/interactives/saveData', status: 401 })
  await like.click()
  await signInByCode(page, phone)
  await expect(page).toHaveURL(/biddingDetail\?id=5007/)

  await page.evaluate(() => {
    localStorage.clear()
    localStorage.setItem('onboardingState', '"COMPLETED"')
  })
  await page.reload()
  await page.getByRole('button', { name: '去登录' }).click()
  await signInByCode(page, newPhone())
  await expect(page.getByRole('heading', { name: '先给自己起个名字' })).toBeVisible()
  await expect(page.getByLabel('请输入你的昵称')).not.toHaveValue('')
  for (let i = 0; i < 4; i++) {
    await page.getByRole('button', { name: '下一步' }).click()
    await page.waitForTimeout(450)
  }
  await page.getByRole('button', { name: '跳过' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '跳过' }).click()
  await expect(page).toHaveURL(/biddingDetail\?id=5007/)
})

test('a photo that the line keeps from opening opens at the next tap', async ({ page }) => {
  await page.route('**/assets/image-preview*.js', route => route.abort(), { times: 1 })
  await page.goto('/#/packageDetails/details/supplyDetail?id=5012')
  const photo = page.getByRole('button', { name: '查看大图' }).first()
  await photo.click()
  await expect(page.getByText('网络错误，请稍后再试')).toBeVisible()
  await photo.click()
  await expect(page.getByRole('dialog').getByRole('img').first()).toBeVisible()
})
