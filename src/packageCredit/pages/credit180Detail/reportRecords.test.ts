import { expect, test } from 'vitest'
import { cleanReportEntityName, reportCardOf } from './reportRecords'

test.each([
  ['张 张三', '张三'],
  ['恒铝型材有限公司 恒铝型材有限公司 2', '恒铝型材有限公司'],
  ['林知夏 实际控制人', '林知夏'],
  ['(2023)京0101民初1122号(2023)京0101民初1122号', '(2023)京0101民初1122号'],
  // Nothing of a name itself goes.
  ['鑫鑫控股有限公司', '鑫鑫控股有限公司'],
  ['王丽丽', '王丽丽'],
  ['ISO 9001', 'ISO 9001'],
  [undefined, ''],
])('%s is called %s', (given, name) => expect(cleanReportEntityName(given)).toBe(name))

test.each([
  [
    '资质认证',
    { 标题: '软件能力成熟度 CMMI 5', 详情: '已核验' },
    { name: '软件能力成熟度 CMMI 5', fields: [['详情', '已核验']] },
  ],
  [
    '股东信息',
    { 序号: 1, 股东名称: '张 张三', 认缴: [{ 占比: '30%' }], 简称: '', 注册地: '杭州' },
    { name: '张三', fields: [['占比', '30%']] },
  ],
  [
    '对外投资',
    { 名称: '恒铝', 出资: [{ 出资金额: '50万' }, { 年: 2020 }], 标签: ['存续', '小微'], 负债: 0, 备注: [] },
    {
      name: '恒铝',
      fields: [
        ['出资', '50万; {"年":2020}'],
        ['标签', '存续, 小微'],
        ['负债', '0'],
      ],
    },
  ],
])('of %s it shows what that chapter tells', (chapter, record, card) => expect(reportCardOf(record, chapter)).toEqual(card))
