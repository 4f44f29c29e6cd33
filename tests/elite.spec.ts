import { api, breakNext, chooseFile, expect, newPhone, storeSession, test } from './support'

const ELITE = '/#/packageBenefactor/benefactor/'

test('help is asked for, found by others, and leads to a chat', async ({ page, browser }) => {
  const phone = newPhone()
  const title = `求推荐注塑厂 ${phone}`
  await storeSession(page, phone)
  await page.goto(`${ELITE}seekingPublish/seekingPublish`)
  const publish = page.getByRole('button', { name: '发布', exact: true })
  await publish.click()
  await expect(page.getByText('请输入必填项')).toBeVisible()
  await page.getByLabel('标题').fill(` ${title} `)
  await page.getByPlaceholder('请输入内容').fill('外壳，月需两万件')
  await page.getByRole('button', { name: '供产品' }).click()
  await page.getByRole('button', { name: '自定义', exact: true }).click()
  await publish.click()
  await expect(page.getByText('请输入自定义酬金金额')).toBeVisible()
  await page.getByPlaceholder('请输入金额').fill('250.50')
  await breakNext(page, { path: '/needhelp/add', body: { code: 500, msg: '发布太频繁' } })
  await publish.click()
  await expect(page.getByText('发布太频繁')).toBeVisible()
  const sent = page.waitForRequest('**/needhelp/add')
  await publish.click()
  expect((await sent).postDataJSON()).toMatchObject({
    name: title,
    itemType: '供产品',
    urgencyLevel: 3,
    content: '外壳，月需两万件',
    feeDescription: '250.5元',
  })
  await expect(page.getByText('发布成功')).toBeVisible()

  const other = await (await browser.newContext()).newPage()
  await storeSession(other, newPhone())
  await other.goto('/#/pages/benefactor/benefactor')
  await other.getByRole('tab', { name: '互助' }).click()
  await other.getByRole('button', { name: '求帮忙' }).click()
  await other.getByText(title).click()
  await expect(other.getByText('250.5元')).toBeVisible()
  await other.getByRole('button', { name: '我要咨询' }).click()
  await expect(other.getByPlaceholder('请输入聊天内容')).toBeVisible()
  await other.context().close()
})

test('a free post is published with a picture, talked about, and changed by its author', async ({ page }) => {
  const phone = newPhone()
  const text = `车间新到一台压铸机 ${phone}`
  await storeSession(page, phone)
  await page.goto(`${ELITE}freeRelease/freeRelease`)
  await page.getByPlaceholder('这一刻想说点什么').fill(text)
  await chooseFile(page, () => page.getByRole('button', { name: '添加图片' }).click(), 'sandbox/files/png1.png')
  await expect(page.getByRole('button', { name: '移除 png1.png' })).toBeVisible()
  await expect(page.getByText(/正在上传/)).toHaveCount(0)
  await page.getByRole('button', { name: '发布', exact: true }).click()
  await expect(page.getByText('发布成功')).toBeVisible()

  await page.goto('/#/pages/benefactor/benefactor')
  await page.getByRole('tab', { name: '随心发' }).click()
  await page.getByText(text).click()
  const like = page.getByRole('button', { name: '点赞' }).last()
  const dislike = page.getByRole('button', { name: '踩' })
  await like.click()
  await expect(like).toHaveText('1')
  await breakNext(page, { path: '/interactive/add', body: { code: 500, msg: '操作太频繁' } })
  await dislike.click()
  await expect(page.getByText('操作太频繁')).toBeVisible()
  await expect(like).toHaveText('1')
  await breakNext(page, { path: '/interactive/add', delay: 3000 })
  await dislike.click()
  await expect(dislike).toHaveText('1', { timeout: 1000 })
  await expect(like).toHaveText('0')
  await like.click()
  await expect(like).toHaveText('1')
  await expect(dislike).toHaveText('0')

  await page.getByRole('button', { name: '说说你的想法' }).click()
  await page.getByRole('textbox').fill('欢迎来看')
  await page.keyboard.press('Enter')
  const comment = page.getByRole('article').filter({ hasText: '欢迎来看' }).first()
  await comment.getByRole('button', { name: '回复' }).click()
  await page.getByRole('textbox').fill('下周三有空')
  await page.keyboard.press('Enter')
  await expect(comment.getByText('下周三有空')).toBeVisible()

  await page.goto('/#/pages/my/my')
  const own = page.getByRole('link').filter({ hasText: text })
  for (const action of ['下架', '编辑']) {
    await own.getByRole('button', { name: '更多' }).click()
    await page.getByRole('button', { name: action, exact: true }).click()
  }
  const field = page.getByPlaceholder('这一刻想说点什么')
  await expect(field).toHaveValue(text)
  await field.fill(`${text}，已投产`)
  const save = page.getByRole('button', { name: '保存' })
  await save.click()
  await expect(page.getByText('保存成功')).toBeVisible()
  await expect(page.getByText('已投产')).toBeVisible()
})

test('what was published though nobody heard of it is changed, or stands beside the new only if the user wants it', async ({
  page,
}) => {
  const phone = newPhone()
  const { token } = await storeSession(page, phone)
  const loseAnswer = () =>
    page.route(/item\/add|needhelp\/add/, async route => (await route.fetch(), route.abort()), { times: 1 })
  const publish = page.getByRole('button', { name: '发布', exact: true })
  const namesOf = async (kind: string) =>
    (await api(page, token, `/client/my/noble/${kind}/list?pageNum=1&pageSize=10`)).map(({ name }: { name: string }) => name)

  await page.goto(`${ELITE}freeRelease/freeRelease`)
  const post = page.getByPlaceholder('这一刻想说点什么')
  await post.fill(`新车间 ${phone}`)
  await loseAnswer()
  await publish.click()
  await expect(page.getByText('可能已经完成')).toBeVisible()
  await post.fill(`新车间投产 ${phone}`)
  await publish.click()
  await expect(page.getByText('发布成功')).toBeVisible()
  expect(await namesOf('circle/item')).toEqual([`新车间投产 ${phone}`])

  await page.goto(`${ELITE}seekingPublish/seekingPublish`)
  await page.getByLabel('标题').fill(`找检测机构 ${phone}`)
  await page.getByPlaceholder('请输入内容').fill('外壳')
  await loseAnswer()
  await publish.click()
  await expect(page.getByText('可能已经完成')).toBeVisible()
  await page.getByPlaceholder('请输入内容').fill('外壳，急')
  await publish.click()
  await page.getByRole('button', { name: '不提交' }).click()
  expect(await namesOf('needhelp')).toEqual([`找检测机构 ${phone}`])
})

test('an answer far down stands there once, though nobody heard that it had arrived', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  // Others may comment on what everybody finds.
  await api(page, token, '/client/noble/circle/item/add', { name: '新车间' })
  const [{ id: sourceId }] = await api(page, token, '/client/my/noble/circle/item/list?pageNum=1&pageSize=1')
  for (let i = 0; i <= 10; i++) {
    await api(page, token, '/client/noble/circle/comment/add', { sourceId, content: `第 ${i} 条`, parentId: 0 })
  }
  await page.route('**/circle/comment/add', async route => (await route.fetch(), route.abort()), { times: 1 })
  await page.goto(`${ELITE}freeReleaseDetails/freeReleaseDetails?id=${sourceId}`)
  const first = page.getByRole('article').filter({ hasText: '第 0 条' })
  await expect(async () => {
    await page.getByRole('article').last().scrollIntoViewIfNeeded()
    await expect(first).toBeVisible({ timeout: 200 })
  }).toPass()
  await first.getByRole('button', { name: '回复' }).click()
  await page.getByRole('textbox').fill('同意')
  await page.keyboard.press('Enter')
  await expect(page.getByText('回复失败，请稍后重试')).toBeVisible()
  await page.keyboard.press('Enter')
  await expect(page.getByText('回复成功')).toBeVisible()
  await expect(first.getByText('同意')).toHaveCount(1)
})

test('an introduction is asked for and withdrawn', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(`${ELITE}resourceRights/resourceRights`)
  await page.getByRole('button', { name: '发起申请' }).click()
  const submit = page.getByRole('button', { name: '提交' })
  await submit.click()
  await expect(page.getByText('请填写资源对接意向企业或期望对接资源')).toBeVisible()
  await page.getByRole('textbox').first().fill('江苏恒铝')
  await submit.click()
  await page.getByText('江苏恒铝').click()
  await page.getByRole('button', { name: '撤回申请' }).click()
  await breakNext(page, { path: '/resource/withdraw', body: { code: 500, msg: '客服已经跟进，不能撤回' } })
  await page.getByRole('button', { name: '确定撤回' }).click()
  await expect(page.getByText('客服已经跟进，不能撤回')).toBeVisible()
  await page.getByRole('button', { name: '撤回申请' }).click()
  await page.getByRole('button', { name: '确定撤回' }).click()
  await expect(page.getByRole('link').getByText('已撤回')).toBeVisible()
})

test('people are found by whether they are verified, and asked for their friendship', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto(`${ELITE}findPeople/findPeople`)
  const rows = page.getByRole('link')
  await expect(rows).toHaveCount(10)
  await breakNext(page, { path: '/discover/list', status: 500 })
  await page.getByRole('tab', { name: '身份未认证' }).click()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(rows.first()).toBeVisible()
  await rows.first().getByRole('button', { name: '加好友' }).click()
  await page.getByRole('button', { name: '发送申请' }).click()
  await expect(page.getByText('请输入招呼语')).toBeVisible()
  await page.getByRole('textbox').fill('你好，想认识一下')
  await page.getByRole('button', { name: '发送申请' }).click()
  await expect(page.getByText('好友申请已发送')).toBeVisible()
})
