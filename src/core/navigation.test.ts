import { expect, test } from 'vitest'
import { currentPage, openPages, relaunch, setPageRoutes } from '@/platform/pages'
import { openSignIn } from './navigation'
import { PAGE_ROUTES } from './routes'
import { clearSessionState, saveLoginTokens } from './sessionLife'

const FORM = 'packageChat/pages/myBusinessCard'
const SIGN_IN = 'packageAuth/login/login'

test.each([
  [7, 'what they were writing', [FORM, SIGN_IN]],
  [8, 'nothing of the one before', [SIGN_IN]],
])('below the sign-in page, account %i finds %s', (clientAccountId, _, left) => {
  setPageRoutes(PAGE_ROUTES)
  saveLoginTokens({ satoken: 'a', clientAccountId: 7 })
  relaunch(FORM)
  currentPage()!.hasDraft = () => true
  clearSessionState()
  openSignIn()
  saveLoginTokens({ satoken: 'b', clientAccountId })
  expect(openPages().map(({ route }) => route)).toEqual(left)
})
