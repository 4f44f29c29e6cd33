import { expect, test } from 'vitest'
import { readSocialProfile } from '@/api/socialProfiles'
import { buildHeroMedia, readPersonProfile } from './personProfile'

const at = (name: string) => `https://a.cn/${name}`

test.each([
  [{ photoList: ['a.jpg', 'b.mp4', 'c.jpg', 'd.mp4'].map(at) }, ['b.mp4', 'a.jpg', 'c.jpg']],
  [{ photoList: [{ url: at('a.mp4'), fileType: 'image' }] }, ['a.mp4']],
  [{ photoList: [], photoFileUrl: `${at('a.jpg')}, ${at('b.mp4?x=1')}` }, ['b.mp4?x=1', 'a.jpg']],
  [{ mainPhotoUrl: at('m.jpg'), avatarUrl: at('p.jpg') }, ['m.jpg']],
  [{}, []],
])('media of %j', (person, names) => {
  expect(buildHeroMedia(person).map(({ url }) => url)).toEqual(names.map(at))
})

test.each([
  [{ identityVerified: true }, { isVerified: true, isProven: true }],
  [
    { identityVerified: false, identityVerifyStatus: '企业已认证' },
    { isVerified: false, isProven: true },
  ],
  [
    { identityVerifyStatus: '未认证', hasDigitalHuman: 1 },
    { isProven: false, hasDigitalHuman: true },
  ],
  [{ realName: '陈默' }, { name: '', displayName: '', hasRealName: true }],
])('%j tells strangers %j', (person, told) => expect(readPersonProfile(person)).toMatchObject(told))

test('a career comes as records, as JSON texts and as mere words, tags come once', () => {
  const { career, tags } = readSocialProfile({
    deedList: [{ position: '总监', company: '恒铝', desc: '管销售' }, '{"title":"获奖"}', '建厂', null],
    tagList: '[{"id":1,"tagName":"铝"},"铝","铜"]',
  })
  expect(career).toEqual([
    { title: '总监', note: '恒铝 · 管销售' },
    { title: '获奖', note: '' },
    { title: '建厂', note: '' },
  ])
  expect(tags).toEqual([
    { id: '1', name: '铝' },
    { id: '', name: '铜' },
  ])
})
