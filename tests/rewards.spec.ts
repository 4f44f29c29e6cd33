import jsQR from 'jsqr'
import sharp from 'sharp'
import { agree, breakNext, expect, newPhone, openConversation, SMS_CODE, storeSession, test } from './support'

/** What a phone's camera reads in a picture. */
async function scan(picture: string): Promise<string | undefined> {
  const { data, info } = await sharp(picture).resize(1110).ensureAlpha().raw().toBuffer({ resolveWithObject: true })
  return jsQR(new Uint8ClampedArray(data), info.width, info.height)?.data
}

test('a friend scans the saved poster and registers, and the inviter may draw more often', async ({ page, browser }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/packageSettings/pages/keyManage/keyManage')
  await expect(page.getByText('1次')).toBeVisible()
  await expect(page.getByText('暂无赠送记录')).toBeVisible()

  const saved = page.waitForEvent('download')
  await page.getByRole('button', { name: '图片分享 下载' }).click()
  const poster = await (await saved).path()
  await expect(page.getByText('已保存到相册')).toBeVisible()
  expect(await sharp(poster).metadata()).toMatchObject({ width: 2220, height: 3330 })

  const friend = await browser.newPage()
  const phone = newPhone()
  await friend.goto((await scan(poster))!)
  await friend.getByRole('button', { name: '抽奖' }).click()
  await agree(friend)
  await friend.getByLabel('手机号').fill(phone)
  await friend.getByText('获取验证码').click()
  await expect(friend.getByText('验证码已发送')).toBeVisible()
  await friend.getByLabel('验证码', { exact: true }).fill(SMS_CODE)
  await friend.getByRole('button', { name: '下一步' }).click()
  await expect(friend.getByRole('button', { name: '立即下载' })).toBeVisible()
  await friend.close()

  await page.getByRole('button', { name: 'Go' }).click()
  await page.getByRole('button', { name: '返回' }).last().click()
  await expect(page.getByText('3次')).toBeVisible()
  await expect(page.getByText(`${phone.slice(0, 3)}****${phone.slice(-4)}`)).toBeVisible()
})

test('an invitation link goes to WeChat with its sender, or the user hears why not', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const { accountId } = await storeSession(page, newPhone())
  await breakNext(page, { path: '/draw-chance/summary', accountId, status: 500, times: 2 })
  await page.goto('/#/packageSettings/pages/keyManage/keyManage')
  const share = page.getByRole('button', { name: '链接分享 复制' })
  await share.click()
  await expect(page.getByText('获取邀请链接失败')).toBeVisible()

  await page.reload()
  await expect(page.getByText('1次')).toBeVisible()
  await share.click()
  await page.getByText('无法打开微信').click()
  await expect(page.getByText('打开微信失败，请确认已安装微信')).toBeVisible()
  const copied = await page.evaluate(() => navigator.clipboard.readText())
  expect(copied).toMatch(new RegExp(`^全民疯抢中.*  http.*[?&]clientAccountId=${accountId}$`))
})

test('a seed user waits for the draw, wins and redeems the prize at the second try', async ({ page }) => {
  const phone = newPhone()
  const { accountId, token } = await storeSession(page, phone)
  await page.request.post('/sandbox/client/lottery/join', { headers: { satoken: token } })
  await page.goto('/#/packageActivity/pages/lottery/lottery')
  await expect(page.getByText('距离结束还剩')).toBeVisible()
  await expect(page.getByText(`VQ${accountId}001`)).toBeVisible()

  const comeBack = async () => {
    await page.getByRole('button', { name: '规则' }).click()
    const leaveRules = page.getByRole('button', { name: '我已知晓' })
    await leaveRules.click()
    await expect(leaveRules).toHaveCount(0)
  }
  await page.request.post('/sandbox/control/lottery/draw', { data: { phone } })
  await breakNext(page, { path: '/client/lottery/myWin', accountId, body: { code: 500, msg: '查询失败' } })
  await comeBack()
  await expect(page.getByText('正在开奖中')).toBeVisible()
  await expect(page.getByText('谢谢参与')).toBeHidden()
  await comeBack()
  await expect(page.getByText('恭喜您中签')).toBeVisible()

  const redeem = page.getByRole('button', { name: '去兑换' })
  await breakNext(page, {
    path: '/client/lottery/redeem',
    accountId,
    body: { code: 200, msg: '操作成功', data: { status: 0 } },
  })
  await redeem.click()
  await expect(page.getByText('兑换失败，请稍后再试')).toBeVisible()
  // The answer is lost.
  await page.route('**/client/lottery/redeem', route => route.fetch().then(() => route.abort()))
  await redeem.click()
  await expect(page.getByText('兑换成功')).toBeVisible()
  await expect(page.getByRole('button', { name: '已兑换' })).toBeDisabled()
  await expect(page.getByText('兑换时间：')).toBeVisible()

  await page.getByRole('button', { name: '返回' }).click()
  expect(await page.evaluate(() => localStorage.getItem('fromLotteryPage'))).toBe('true')
})

test('a draw ends on its prize, costs one chance, and counts when its prize is not on the board', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.goto('/#/packageActivity/pages/keyLottery/keyLottery')
  const draw = page.getByRole('button', { name: '立即 抽奖' })
  const prize = page.getByText(/^恭喜获得: /)

  await breakNext(page, {
    path: '/client/key-draw/draw',
    accountId,
    body: { code: 200, data: { slotNo: 9, prizeName: ' 华为手机 ' } },
  })
  const reload = page.waitForRequest('**/client/key-draw/page-info')
  await draw.click()
  await expect(page.getByText('恭喜获得: 华为手机（奖励发放中）')).toBeVisible()
  await reload
  await expect(prize).toBeHidden()

  // One that may never have reached the server waits for another press.
  await page.route('**/client/key-draw/draw', route => route.abort(), { times: 1 })
  await draw.click()
  await expect(page.getByText('没有收到抽奖结果，请重试')).toBeVisible()
  await page.reload()
  await expect(page.getByText(/^剩余抽奖机会：\s*1/)).toBeVisible()
  await page.waitForTimeout(500)
  await expect(page.getByText(/^剩余抽奖机会：\s*1/)).toBeVisible()

  // The server has drawn, but its answer is lost.
  await page.route('**/client/key-draw/draw', async route => (await route.fetch(), route.abort()), { times: 1 })
  await draw.click()
  await expect(page.getByText('没有收到抽奖结果，请重试')).toBeVisible()
  await expect(page.getByText(/^剩余抽奖机会：\s*0/)).toBeVisible()
  await draw.click()
  await expect(prize).toBeVisible({ timeout: 10_000 })
  const [, name] = /: (.*?)(（|$)/.exec(await prize.innerText())!
  await expect(page.locator('[aria-current=true]')).toHaveText(name!)
  await expect(page.getByText(/^剩余抽奖机会：\s*0/)).toBeVisible()
  await draw.click()
  await expect(page.getByText('暂无抽奖机会')).toBeVisible()
})

test('a promotion shows its own sign-up page, and the usual one for anything but a web address', async ({ page, baseURL }) => {
  await storeSession(page, newPhone())
  const own = `${baseURL}/sandbox/activity/signup?from=poster`.replace('http', 'HTTP')
  for (const [targetUrl, shown] of [
    [own, /signup\?from=poster$/],
    ['javascript:alert(1)', /\/activity\/signup$/],
    ['/packageAuth/login/login', /\/activity\/signup$/],
  ] as const) {
    await page.goto('about:blank')
    await page.goto(`/#/packageActivity/pages/signupWebview/signupWebview?targetUrl=${encodeURIComponent(targetUrl)}`)
    await expect(page.locator('iframe')).toHaveAttribute('src', shown)
    await expect(page.frameLocator('iframe').getByText('报名后由专人联系')).toBeVisible()
  }
})

test('a visitor whom the landing page leads to the registration keeps the invitation', async ({ page }) => {
  await page.goto('/#/packageActivity/pages/lotteryLanding/lotteryLanding?invitationCode=VQ10001')
  await page.getByRole('button', { name: '立即注册' }).click()
  await expect(page).toHaveURL(/register\?invitationCode=VQ10001$/)
})

test('whoever has let the AI make something may invite friends, and hears when one has registered', async ({ page }) => {
  const { phone, accountId } = await openConversation(page)
  const memoryId = await page.evaluate(() => JSON.parse(localStorage.getItem('currentMemoryId')!))
  for (const url of [1, 2, 3, 4].map(i => `https://a.cn/${i}.png`))
    await page.request.post('/sandbox/control/agent/push', { data: { phone, memoryId, type: 50, data: [url] } })
  await expect(page.getByRole('button', { name: '去微信邀请好友' })).toHaveCount(1)
  await expect(page.getByText('+2')).toBeVisible()

  const friend = newPhone()
  await page.request.post('/sandbox/client/account/auth/login', {
    data: { phone: friend, code: SMS_CODE, invitationCode: `VQ${accountId}` },
  })
  await expect(page.getByText(`${friend.slice(0, 3)}****${friend.slice(-4)}`)).toBeVisible()
  await page.getByRole('button', { name: '立即抽奖' }).click()
  await expect(page).toHaveURL(/keyLottery/)
})
