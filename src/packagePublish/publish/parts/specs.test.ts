import { expect, test } from 'vitest'
import { specList } from './specs'

const full = { imgPath: '/a.png', spec: '4040', price: '36.5' }
const empty = { imgPath: '', spec: ' ', price: '' }

test.each([
  [{ price: 68 }, [{ imgPath: '', spec: '', price: '68' }]],
  [{ price: 68, model: JSON.stringify([full]) }, [full]],
  [{ price: 0, model: '[]' }, []],
])('the one price of %j is that of a form', (item, rows) => expect(specList.read!(item)).toEqual(rows))

test.each([
  [[full, empty], undefined],
  [[empty], '请至少填写完整一行规格型号'],
  [[full, { ...full, imgPath: '' }], '请给第 2 个规格添加图片'],
  [[{ ...full, spec: ' ' }, full], '请填写第 1 个规格'],
  [[full, empty, { ...full, price: '' }], '请填写第 3 个规格的单价'],
])('a specification that was begun is never left out: %j', (rows, problem) => {
  expect(specList.check!(rows)).toBe(problem)
})
