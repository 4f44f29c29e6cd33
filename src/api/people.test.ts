import { expect, test } from 'vitest'
import { readContactCard } from './contactCards'
import { readSocialProfile } from './socialProfiles'

const job = (organization: string, position = '') => ({ organization, position })

test.each([
  [
    { jobList: [{ organizationName: '三', sort: 3 }, { organizationName: '一', sort: 1 }, { organizationName: '零' }] },
    [job('零'), job('一'), job('三')],
  ],
  [{ jobList: [], organizationName: '青砚', position: '主理人' }, [job('青砚', '主理人')]],
  [{ jobList: [{ organizationName: ' ', position: '' }] }, []],
  [null, []],
])('%j holds these jobs', (card, jobs) => expect(readContactCard(card).jobs).toEqual(jobs))

test('a profile is read from whatever form its parts come in', () => {
  const career = JSON.stringify([{ companyName: '南铝', position: '经理' }, { note: '没有标题' }])
  expect(
    readSocialProfile({
      tags: '铝材、出口,出口，',
      tagList: [{ tagId: 31, tagName: '铝材' }],
      careerList: [career, '2009 年创业', ''],
      newsContent: [{ content: '备货', link: 'https://news.example.com' }],
      education: '中南大学',
      age: 46,
    }),
  ).toMatchObject({
    tags: [
      { id: '31', name: '铝材' },
      { id: '', name: '出口' },
    ],
    career: [
      { title: '南铝', note: '经理' },
      { title: '2009 年创业', note: '' },
    ],
    news: [{ title: '备货', url: 'https://news.example.com' }],
    school: '中南大学',
    age: '46',
  })
  expect(readSocialProfile(undefined)).toMatchObject({ tags: [], career: [], news: [], gender: '' })
})
