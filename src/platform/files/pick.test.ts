import { expect, test, vi } from 'vitest'
import { shownToast } from '../feedback'
import { shellPlugin } from '../native/shell'
import { pickFiles } from './pick'

vi.mock('../native/shell', async original => ({ ...(await original<object>()), shellPlugin: vi.fn() }))

test('what is larger than it may be is left out, and the user is told', async () => {
  const [small, large] = [1, 2].map(size => new File([new Uint8Array(size * 1024 * 1024)], `${size}.pdf`))
  const limit = { megabytes: 1, text: '文件不能超过 1MB' }
  const pick = (...files: unknown[]) => {
    vi.mocked(shellPlugin).mockReturnValue((async () => files) as never)
    return pickFiles({ max: 9, limit })
  }
  expect(await pick(small)).toMatchObject([{ name: '1.pdf' }])
  expect(shownToast.value).toBeUndefined()
  expect(await pick(large, small)).toMatchObject([{ name: '1.pdf' }])
  expect(shownToast.value).toMatchObject({ text: limit.text })
  expect(await pick(large)).toBe('cancelled')
})
