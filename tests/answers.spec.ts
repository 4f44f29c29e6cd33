import { expect, openConversation, test } from './support'

test('a tag that a stored answer left open reaches no further than its paragraph', async ({ page }) => {
  const contents = [{ role: 'AI', content: '<s>旧价\n\n新价\n\n<b>结论' }]
  await page.route('**/historySession*', route => route.fulfill({ json: { code: 200, data: { contents, selectedType: 1 } } }))
  await page.addInitScript(() => localStorage.setItem('pendingSelectConversation', '{"id":"7","memoryId":"7"}'))
  await openConversation(page)
  await expect(page.locator('s')).toHaveText('旧价')
  await expect(page.getByText('新价')).toBeVisible()
  await expect(page.locator('s').filter({ hasText: '新价' })).toHaveCount(0)
})
