import { afterEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { fetchItemPlans, readSplit, saveSelectedItemTeam, selectItemTeam, updateItemTime } from '@/api/workPlans'
import { TransportError } from '@/platform/http'
import { openPage, setPageRoutes } from '@/platform/pages'
import { DRAFT, UNDER_WAY } from '../../../planKinds'
import { usePlan } from './usePlan'

vi.mock('@/api/workPlans', async original => ({
  ...(await original<object>()),
  fetchItemPlans: vi.fn(),
  saveSelectedItemTeam: vi.fn(),
  selectItemTeam: vi.fn(),
  updateItemTime: vi.fn(),
}))

const lost = new TransportError('request:fail answer lost')
const holds = (status: number, startTime = '2027-01-02') =>
  vi.mocked(fetchItemPlans).mockResolvedValue({
    plans: [{ id: '1', status, startTime, planFinishTime: '2027-06-01' }],
    total: 1,
    pages: 1,
  } as never)

/** A plan that the AI has split into tasks for a team. */
async function openSplitPlan() {
  setPageRoutes([{ path: 'plan' }])
  openPage('plan?id=1')
  holds(DRAFT)
  const split = { ...readSplit({}), teamId: '7', tasks: [{ title: '通知园区' }] }
  vi.mocked(selectItemTeam).mockResolvedValue({ split, message: '' } as never)
  const plan = effectScope().run(usePlan)!
  plan.link({ teamId: '7', teamName: '交付组', members: [] })
  await plan.requestSplit()
  return plan
}
afterEach(() => vi.clearAllMocks())

test('tasks do not go out for days that another phone has changed', async () => {
  const plan = await openSplitPlan()
  holds(DRAFT, '2027-05-01')
  await plan.confirm()
  expect(saveSelectedItemTeam).not.toHaveBeenCalled()
  expect(plan.split).toBeUndefined()
})

test('a day that another phone has moved stays where it is when the user moves the other', async () => {
  const plan = await openSplitPlan()
  const seen = plan.stored.data
  holds(DRAFT, '2027-05-01')
  vi.mocked(updateItemTime).mockRejectedValueOnce(lost)
  for (let i = 0; i < 2; i++) await plan.saveTime({ start: '2027-01-02', end: '2027-07-01' }, seen)
  expect(updateItemTime).toHaveBeenLastCalledWith('1', { startDate: '2027-05-01', planFinishDate: '2027-07-01' })
})

test('tasks that have gone out without an answer do not go out again', async () => {
  vi.mocked(saveSelectedItemTeam).mockImplementation(async () => {
    vi.mocked(fetchItemPlans).mockRejectedValue(lost)
    throw lost
  })
  const plan = await openSplitPlan()
  await plan.confirm()
  holds(UNDER_WAY)
  await plan.confirm()
  expect(saveSelectedItemTeam).toHaveBeenCalledOnce()
})
