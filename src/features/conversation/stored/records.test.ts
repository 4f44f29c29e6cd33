import { expect, test } from 'vitest'
import { extractPushImages, filterConversationContents, readStoredAnswer, splitStoredUserContent } from './records'

test('only records with something to show are kept', () => {
  const shown = [
    { role: 'AI', content: '答' },
    { role: 'AI', type: '22', data: '{"result":"{}"}' },
    { role: 'AI', type: 5, data: '{"taskId":81}' },
    { role: 'AI', type: 13, data: '{"bizType":9}' },
    { role: 'AI', pushImage: '{"images":["https://a.example/a.png"]}' },
    { role: 'AI', url: 'https://a.example/a.mp4' },
    { role: 'AI', fileTaskProgressVo: { name: '计划书' } },
    { fileTaskProgressVo: { id: 7, role: 'CUSTOM' } },
  ]
  const empty = [
    { role: 'AI', content: ' ' },
    { role: 'AI', type: '', pushImage: { images: [] } },
    { role: 'AI', type: 5, data: '{"taskId":' },
    { role: 'USER', fileTaskProgressVo: { id: 7 } },
    null,
    '答',
  ]
  expect(filterConversationContents([...empty, ...shown, ...empty])).toEqual(shown)
  expect(filterConversationContents({ contents: shown })).toEqual([])
})

test('a stored answer comes in fields or as it was streamed', () => {
  const searchResult = '[{"index":4,"title":"甲","url":"https://a.example"}]'
  const answer = {
    thinkContent: '想',
    resultContent: '答 C#',
    searchLinks: [{ index: 1, title: '甲', url: 'https://a.example', icon: '' }],
    searchCount: 1,
  }
  expect(readStoredAnswer({ type: 1, think: '想', content: '答 C#\nexportable=true', searchResult })).toMatchObject(answer)
  expect(readStoredAnswer({ content: `quorvane_think想 quorvane_search${searchResult}quorvane_result答 C#` })).toMatchObject(
    answer,
  )
  expect(readStoredAnswer({ content: '答', searchResult: '[{', exportable: true })).toMatchObject({
    searchCount: 0,
    exportable: true,
  })
})

test('pushed pictures may stand in lists within their list', () => {
  const pushImage = JSON.stringify({ images: [['https://a.example/1', ' https://a.example/2 '], 'https://a.example/3', 4, ''] })
  expect(extractPushImages(pushImage)).toEqual(['https://a.example/1', 'https://a.example/2', 'https://a.example/3'])
  expect(extractPushImages('{"images"')).toEqual([])
})

test("a user's message comes apart into its text, pictures and documents", () => {
  const picture = 'https://a.example/p.PNG?sign=1'
  const document = 'https://a.example/%E5%90%88%E5%90%8C.pdf#2'
  const archive = 'https://a.example/client/storage/fetch/7/all.zip'
  expect(splitStoredUserContent(`一共 1,200,000 元, 再看图,${picture},${picture},${document},${document},${archive}`)).toEqual({
    text: '一共 1,200,000 元, 再看图',
    images: [picture],
    files: [
      { url: document, name: '合同.pdf' },
      { url: archive, name: 'all.zip' },
    ],
  })
  // An address that goes on as a sentence is the user's own words.
  expect(splitStoredUserContent('https://a.example/p.png 这张怎么样').text).toBe('https://a.example/p.png 这张怎么样')
  expect(splitStoredUserContent(undefined)).toEqual({ text: '', images: [], files: [] })
})
