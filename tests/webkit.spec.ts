import { readFileSync } from 'node:fs'
import { expect, test as base, type Page } from '@playwright/test'
import { openIphone } from './iphone'
import { makeFriend, newPerson, newPhone, SMS_CODE, writeAs } from './support'

type Iphone = Awaited<ReturnType<typeof openIphone>>

const test = base.extend<{ iphone: Iphone }>({
  async iphone({ request, baseURL }, use) {
    const iphone = await openIphone(request, baseURL!)
    await use(iphone)
    await iphone.close()
  },
})

/** The user has come from another page, which the first back press of all would lead to. */
async function begin(iphone: Iphone, stored: Record<string, unknown> = {}) {
  await iphone.show('/static/logo.png')
  const store = (values: object) => {
    for (const [key, value] of Object.entries(values)) localStorage.setItem(key, JSON.stringify(value))
  }
  await iphone.run(store, { onboardingState: 'COMPLETED', ...stored })
}

async function beginSignedIn(iphone: Iphone, page: Page): Promise<string> {
  const phone = newPhone()
  const answer = await page.request.post('/sandbox/client/account/auth/login', { data: { phone, code: SMS_CODE } })
  const clientInfo = await answer.json()
  await begin(iphone, { authToken: clientInfo.satoken, clientInfo })
  return phone
}

test('on an iPhone a stranger signs in', async ({ iphone }) => {
  await begin(iphone)
  await iphone.show('/')
  await iphone.press('去登录')
  await iphone.press('登录即代表阅读并同意《用户注册协议》和《隐私协议》')
  await iphone.write('请输入手机号', newPhone())
  await iphone.press('获取验证码')
  await iphone.expectText('验证码已发送')
  await iphone.write('请输入验证码', SMS_CODE)
  await iphone.press('验证码登录')
  await iphone.expectText('先给自己起个名字')
})

test('on an iPhone the AI answers, a talk opens again with all its cards, and a back press leads to the tabs', async ({
  iphone,
  page,
}) => {
  await beginSignedIn(iphone, page)
  await iphone.show('/')
  await iphone.press('关闭')
  await iphone.write('请输入问题，获取可信决策', '查供应链的征信')
  await iphone.press('发送')
  const card = '深圳融合供应链管理有限公司的企业信用信息'
  await iphone.expectText(card)
  await iphone.show('/static/logo.png')
  await iphone.show('/')
  await iphone.press('关闭')
  await iphone.press('历史对话')
  await iphone.press('查供应链的征信')
  await iphone.expectText(card)
  await iphone.goBack()
  await iphone.expectText('我的收藏')
})

test('on an iPhone an item is published with a photo, after the user has thought of leaving', async ({ iphone, page }) => {
  await beginSignedIn(iphone, page)
  await iphone.show('/#/packagePublish/publish/information')
  await iphone.write('请输入标题', '铝价回落')
  await iphone.goBack()
  await iphone.expectText('是否需要存草稿')
  await iphone.press('存稿')
  await iphone.chooseNext('sandbox/files/png1.png')
  await iphone.press('添加项目主图')
  await iphone.expectText('成功上传1个图片')
  // What the photo has moved takes no tap for a moment.
  await page.waitForTimeout(500)
  await iphone.press('新增')
  await iphone.write('标签', '现货')
  await iphone.press('发布')
  await iphone.expectText('提交审核中')
})

test('on an iPhone a picture reaches a friend', async ({ iphone, page }) => {
  const phone = await beginSignedIn(iphone, page)
  const friend = await makeFriend(page, phone)
  await iphone.show('/#/pages/news/news')
  await iphone.press(friend)
  await iphone.press('更多功能')
  await iphone.chooseNext('public/static/items/cups.webp')
  await iphone.press('相册')
  await expect.poll(() => iphone.run(() => document.querySelectorAll('article img[alt="图片"]').length)).toBe(1)
})

test('an iPhone shows documents of every kind', async ({ iphone, page }) => {
  await beginSignedIn(iphone, page)
  for (const [viewer, name, content] of [
    ['word', 'proposal.docx', 'td'],
    ['excel', 'sales.xlsx', 'td'],
    ['pptx', 'report.pptx', 'img'],
    ['pdf', 'contract.pdf', 'canvas'],
  ] as const) {
    const file = { name, mimeType: 'application/octet-stream', buffer: readFileSync(`tests/fixtures/${name}`) }
    const answer = await page.request.post('/sandbox/client/storage/webUpload', { multipart: { file } })
    const src = encodeURIComponent(`/sandbox${(await answer.json()).data.url}`)
    const mode = viewer === 'pdf' ? 'local-pdf' : 'local-office'
    const restart = (address: string) => {
      history.replaceState({ place: 1, address }, '', `/#${address}`)
      location.reload()
    }
    await iphone.run(restart, `/packageCore/pages/docPreview/docPreview?mode=${mode}&viewer=${viewer}&src=${src}`)
    await expect(async () => expect(await iphone.countInFrame(content)).toBeGreaterThan(0)).toPass({ timeout: 20_000 })
  }
})

/** This engine doesn't keep in place what is read while something above it changes. */
test('on an iPhone older messages join a talk without moving what is being read', async ({ iphone, page }) => {
  const phone = await beginSignedIn(iphone, page)
  const friend = await newPerson(page)
  for (let i = 1; i <= 90; i++) await writeAs(page, friend, phone, `第${i}条：${'样品已经寄出。'.repeat(9)}`)
  await iphone.show(`/#/packageChat/pages/chatDetail?conversationID=C2C${friend}`)
  await iphone.expectText('第90条')
  const count = () => iphone.run(() => document.querySelectorAll('article').length)
  const isFull = () => iphone.run(() => document.querySelector('main:has(article)')!.scrollTop > 80)
  for (let turn = 0; turn < 3; turn++) {
    await expect.poll(isFull).toBe(true)
    const loaded = await count()
    const before = await iphone.run(() => {
      const oldest = document.querySelector('article')!
      oldest.closest('main')!.scrollTop = 60
      return oldest.getBoundingClientRect().top
    })
    await expect.poll(count).toBe(loaded + 15)
    const after = await iphone.run(() => document.querySelectorAll('article')[15]!.getBoundingClientRect().top)
    expect(Math.abs(after - before)).toBeLessThan(3)
  }
})
