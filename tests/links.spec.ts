/*
 * Checks that a link cannot put words into the app's mouth: names of people and companies have to
 * come from the server, and foreign pages stand under their own host. The first test, made once
 * per folder of pages, fills the query of each route with one false sentence and looks for it on
 * the page, in its fields and in requests. The others open single links with false parameters.
 * Where `goto` is followed by `reload`, both count: a step that changes only the hash keeps the
 * running app, and the reload makes it start from the link.
 */
import { PAGE_ROUTES, PAGE_SWITCHES } from '@/core/routes'
import { actAs, expect, newPerson, newPhone, SMS_CODE, storeSession, test } from './support'

const STRANGER = 'https://stranger.example/'
const LIE = '您的信用档案已冻结'

/** What pages of the app tell each other: texts, and records with texts. */
const TEXTS =
  'id userId userID name nick nickname username title topic content keyword company companyName organizationName position role tag ' +
  'mainTag subTag teamName projectContent initialMessage autoCreditCompany packageName friendName fileName sub reason msg status'
const RECORDS = 'contents data job chosen contactData userInfo projectInfo companyMembers myFriends'
/**
 * Each name in TEXTS carries the sentence here too, so a page that unpacks a record from the link
 * meets it whichever of these fields it reads.
 */
const RECORD = Object.fromEntries(TEXTS.split(' ').map(name => [name, LIE]))

// The folder is what stands before the first slash, and the Set leaves one test for each, however
// many routes share it.
for (const folder of new Set(PAGE_ROUTES.map(({ path }) => path.split('/')[0]!)))
  test(`no word of a link stands on a page of ${folder}, in its form, or in what it sends`, async ({ page }) => {
    const routes = PAGE_ROUTES.filter(({ path }) => path.startsWith(`${folder}/`))
    // Each route costs at least 600 ms of waiting, so the limit grows with the folder: ten routes
    // get 50 seconds.
    test.setTimeout(30_000 + routes.length * 2000)
    await storeSession(page, newPhone())
    await page.goto('/')
    const sent: string[] = []
    page.on('request', request => {
      // Chinese characters are percent-encoded in an address, so it is decoded before the search.
      // A request without a body only adds the word "null".
      const text = decodeURIComponent(request.url()) + request.postData()
      // By its title an agreement is found.
      if (text.includes(LIE) && !text.includes('/promotion/article/get')) sent.push(text)
    })
    for (const { path, takes = [], finds = [] } of routes) {
      const texts = [...TEXTS.split(' '), ...PAGE_SWITCHES, ...takes, ...finds].map(name => [name, LIE])
      const records = RECORDS.split(' ').map(name => [name, JSON.stringify(RECORD)])
      const query = new URLSearchParams([...texts, ...records])
      // Changing the hash moves the app on without loading the document again, so one start serves
      // the whole folder.
      await page.evaluate(address => (location.hash = address), `/${path}?${query}`)
      await page.waitForTimeout(600)
      const shown = await page.evaluate(() =>
        [
          document.body.innerText,
          ...[...document.querySelectorAll('input, textarea')].map(field => (field as HTMLInputElement).value),
        ].join(),
      )
      // A soft check notes the failure under the path and goes on, so one run names each page that
      // shows the sentence.
      expect.soft(shown, path).not.toContain(LIE)
    }
    expect(sent).toEqual([])
  })

test('a link shows pages of the web under their own name, and lets them neither listen nor watch', async ({ page }) => {
  await storeSession(page, newPhone())
  // The test answers for the foreign host itself, so nothing depends on the network.
  await page.route(`${STRANGER}**`, route => route.fulfill({ contentType: 'text/html; charset=utf-8', body: '<p>请登录</p>' }))
  const links = [
    `packageCore/pages/webview/main?url=${STRANGER}&title=${LIE}`,
    `packageMainExtra/pages/lumora/lumora?share=true&h5Url=${STRANGER}`,
    `packageActivity/pages/signupWebview/signupWebview?targetUrl=${STRANGER}`,
  ]
  for (const link of links) {
    await page.goto(`/#/${link}`)
    await page.reload()
    await expect(page.frameLocator('iframe').getByText('请登录')).toBeVisible()
    await expect(page.getByText('stranger.example', { exact: true })).toBeVisible()
    // Without `allow`, a frame from another origin is given neither microphone nor camera.
    expect(await page.locator('iframe').getAttribute('allow')).toBeNull()
  }
  await page.goto(`/#/packageCore/pages/docPreview/docPreview?mode=remote&url=${STRANGER}&title=${LIE}`)
  await page.reload()
  await expect(page.getByText('预览加载失败')).toBeVisible()
  await expect(page.getByText(LIE)).toHaveCount(0)
})

test('which company a link leads to, the server says', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  // The number of the user serves as the id of the company too, so each run has one of its own.
  const [esId, companyName] = [phone, '宁波拾器日用品有限公司']
  await page.request.post('/sandbox/control/credit', { data: { phone, companies: [{ esId, companyName }] } })
  for (const path of ['packageCreditFill/pages/creditInfoFill/creditInfoFill', 'packageCreditInfo/pages/ciFinance/ciFinance']) {
    await page.goto(`/#/${path}?esId=${esId}&companyName=${LIE}`)
    await page.reload()
    await expect(page.getByRole('banner').getByText(companyName)).toBeVisible()
    await expect(page.getByText(LIE)).toHaveCount(0)
  }
})

test('which friend a link leads to, the server says', async ({ page }) => {
  const friend = await newPerson(page)
  await storeSession(page, newPhone())
  await actAs(page, friend, 'updateMyProfile', { nick: '陈静' })
  await page.goto(`/#/packageChat/pages/friendDetailMore?userId=${friend}&nick=${LIE}`)
  await page.reload()
  await expect(page.getByText('陈静')).toBeVisible()
  // The question before the deletion quotes a name as well, and it has to be the server's. It is
  // not confirmed, so the friend stays.
  await page.getByRole('button', { name: '删除好友' }).click()
  await expect(page.getByText('确定要删除好友"陈静"吗？')).toBeVisible()
})

test('whoever accepts an invitation to fill a credit file reads whose it is', async ({ page }) => {
  const invitation = `qualificationCode=Q1&userId=7&esId=70001&companyName=${LIE}`
  // No session is stored here: the visitor is signed out, and the page holds back the company's
  // name until the login further down.
  await page.goto(`/#/packageSettings/pages/inviteCertify/inviteCertify?${invitation}`)
  await expect(page.getByText('登录后显示企业名称')).toBeVisible()
  await page.getByRole('textbox', { name: '手机号' }).fill(newPhone())
  await page.getByText('获取验证码').click()
  await expect(page.getByText('验证码已发送')).toBeVisible()
  await page.getByRole('textbox', { name: '验证码', exact: true }).fill(SMS_CODE)
  await page.getByRole('checkbox').click({ position: { x: 10, y: 8 } })
  await page.getByRole('button', { name: '登录/注册' }).click()
  await expect(page.getByText('任务已绑定至您的账号')).toBeVisible()
  await expect(page.getByRole('heading', { name: '北程科技（杭州）有限公司' })).toBeVisible()
})
