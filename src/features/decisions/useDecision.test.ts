import { ref } from 'vue'
import { expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import { useDecision } from './useDecision'

test('what a scenario asks for is told in its own order, and belongs to it alone', () => {
  const decision = useDecision(ref(''))
  decision.choose('finance')
  Object.assign(decision.details, { 当前财务: ' 现金流紧 ', 决策: '融资', 金额: ' ' })
  expect(decision.text).toBe('决策：融资\n当前财务：现金流紧')

  decision.choose('finance')
  expect(decision.text).not.toBe('')
  // Both ask for a 决策.
  decision.choose('product')
  expect(decision.text).toBe('')
})

test('the name of a company becomes the question, and gives way to the text before it', () => {
  const text = ref('先贷款还是先融资？')
  const decision = useDecision(text)
  decision.choose('credit')
  expect(text.value).toBe('')
  // A file alone asks for no company.
  expect(decision.isBlank({ text: '' })).toBe(true)
  decision.company = ' 恒锐铝业 '
  expect(text.value).toBe('帮我查一下「恒锐铝业」的信用信息')
  decision.choose('')
  expect(text.value).toBe('先贷款还是先融资？')
})

test.each(['credit', 'legalCompliance'])('what was written before a question about %s comes back once it is sent', key => {
  const text = ref('先贷款还是先融资？')
  const decision = useDecision(text)
  decision.choose(key)
  expect(text.value).not.toContain('先贷款')
  text.value = ''
  decision.onSend()
  expect(text.value).toBe('先贷款还是先融资？')
})

test('a legal check asks for a document once, and takes its words back unless the user changed them', () => {
  const text = ref('')
  const decision = useDecision(text)
  decision.choose('legalCompliance')
  expect(decision.refusal({ files: [] })).toBe('请先上传法务合规文件')
  expect(decision.refusal({ files: [{ name: '合同', url: 'a.pdf' }] })).toBeUndefined()
  decision.onSend()
  expect(decision.refusal({ files: [] })).toBeUndefined()

  decision.choose('life')
  expect(text.value).toBe('')
  decision.choose('legalCompliance')
  text.value += '，重点看付款条款'
  decision.choose('life')
  expect(text.value).toContain('付款条款')

  text.value = '先贷款还是先融资？'
  decision.choose('legalCompliance')
  text.value += '，重点看付款条款'
  expect(decision.written()).toMatch(/^先贷款还是先融资？\n.*付款条款$/)
  decision.choose('')
  expect(text.value).toMatch(/^先贷款还是先融资？\n.*付款条款$/)
})

test('an example gives way to another one, and leaves what the user has written alone', () => {
  const text = ref('')
  const decision = useDecision(text)
  decision.tryOut('life')
  expect(text.value).toBe('该不该换个城市生活？')
  decision.tryOut('credit')
  expect(text.value).toBe('')
  decision.tryOut('finance')
  expect(text.value).toBe('先融资，还是先贷款？')
  decision.tryOut('finance')
  expect([decision.chosen, text.value]).toEqual(['', ''])
  text.value = '搬不搬家'
  decision.tryOut('life')
  expect(text.value).toBe('搬不搬家')
})

test('the scenario outlives the question with what it was told, and is remembered for its praise', () => {
  const decision = useDecision(ref(''))
  decision.choose('hr')
  decision.details.人员 = '王工'
  decision.onSend()
  expect(decision).toMatchObject({ chosen: 'hr', text: '人员：王工' })
  expect(storage.get('decisionType')).toBe('人事决策')
  decision.choose('credit')
  decision.onSend()
  expect(decision.chosen).toBe('')
  expect(storage.get('decisionType')).toBeUndefined()
})
