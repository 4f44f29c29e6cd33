import { beforeEach, expect, test, vi } from 'vitest'
import { httpGet } from '@/core/request'
import { storage } from '@/platform/storage'
import { DEFAULT_HOME_CHANNELS, loadHomeChannels, saveHomeChannels, syncHomeChannelsFromCareerOptions } from './homeChannels'

vi.mock('@/core/request', () => ({ httpGet: vi.fn() }))
beforeEach(() => storage.remove('homeChannels'))

test.each([
  [undefined, DEFAULT_HOME_CHANNELS],
  [[], DEFAULT_HOME_CHANNELS],
  [['外星贸易'], ['推荐']],
  [
    ['短视频', '外星贸易', '推荐', '短视频', '投融资'],
    ['推荐', '短视频', '投融资'],
  ],
])('stored channels %j are used as %j', (stored, used) => {
  if (stored) storage.set('homeChannels', stored)
  expect(loadHomeChannels()).toEqual(used)
})

test.each([
  [
    { code: 0, data: { selected: ['consult_video', 'recommend', 'space_trade', 'supply_chain'] } },
    ['推荐', '短视频', '产品交易'],
  ],
  [{ code: 200, data: { selected: ['space_trade'] } }, null],
  [{ code: 200, data: {} }, null],
  [{ code: 500 }, null],
])('the server’s choice replaces the stored one only when it has one', async (answer, channels) => {
  saveHomeChannels(['招标采购'])
  vi.mocked(httpGet).mockImplementation(() => (answer.code === 500 ? Promise.reject(answer) : Promise.resolve(answer)))
  expect(await syncHomeChannelsFromCareerOptions()).toEqual(channels)
  expect(loadHomeChannels()).toEqual(channels ?? ['推荐', '招标采购'])
})
