import { splitTexts, textOf, type Fields } from '@/core/answer'
import { CREDIT_MODULES, type RecordModuleKey } from '@/features/companies/creditFile/modules'
import type { RecordEditor } from '@/features/companies/creditFile/useRecordEditor'
import type { CreditSnapshot } from './snapshot'

/** A part of the file in a few lines. Texts are in Simplified Chinese, to be looked up. */
export interface VerifyOverviewModule {
  key: keyof typeof CREDIT_MODULES
  /** How many there are, as "{count}人". */
  unit?: string
  count?: number
  photos?: readonly string[]
  rows: readonly (readonly [label: string, value: string])[]
}

const TITLES: Partial<Record<VerifyOverviewModule['key'], string>> = {
  product: '产品/服务',
  finance: '财务状况',
  image: '企业形象',
}
export const overviewTitleOf = (key: VerifyOverviewModule['key']): string => TITLES[key] ?? CREDIT_MODULES[key].title

const yearOf = (moment: unknown) => /^\d{4}/.exec(textOf(moment))?.[0] ?? textOf(moment)

/** What is told of the records of a part, beside their names. */
const records = (
  key: RecordModuleKey,
  unit: string,
  none: string,
  list: readonly Fields[] = [],
  tell: (record: Fields) => string,
): VerifyOverviewModule => ({
  key,
  unit,
  count: list.length,
  rows: list.length ? list.map(record => [textOf(record.name) || '—', tell(record) || '—']) : [[none, '—']],
})

export function buildVerifyOverviewModules({ business, photos = [], records: of = {} }: CreditSnapshot): VerifyOverviewModule[] {
  const [finance] = of.finance ?? []
  return [
    {
      key: 'business',
      rows: [
        ['企业全称', business?.companyName || '—'],
        ['注册资本', business?.registeredCapital || '—'],
        ['所属行业', business?.industry || '—'],
      ],
    },
    records('qual', '{count}项', '暂无资质', of.qual, ({ certificateUrls }) =>
      splitTexts(certificateUrls).length ? '已上传' : '未上传',
    ),
    records(
      'shareholder',
      '{count}人',
      '暂无股东',
      of.shareholder,
      ({ proportion }) => textOf(proportion) && `${textOf(proportion)}%`,
    ),
    records('exec', '{count}人', '暂无高管', of.exec, ({ position }) => textOf(position)),
    records('product', '{count}项', '暂无产品', of.product, record => textOf(record.industryPositioning)),
    {
      key: 'finance',
      rows: [
        ['年营收区间', textOf(finance?.annualRevenue) || '—'],
        ['员工规模', textOf(finance?.employeeSize) || '—'],
      ],
    },
    { key: 'image', unit: '{count}张', count: photos.length, photos, rows: photos.length ? [] : [['企业照片', '未上传']] },
    records('deed', '{count}项', '暂无事迹', of.deed, ({ times }) => yearOf(times)),
  ]
}

/** A part of the file that the user is changing. */
export interface Editing {
  key: Exclude<VerifyOverviewModule['key'], 'business'>
  /** Photos have none: they are stored as they change. */
  editor?: RecordEditor
  /** What the user has saved; undefined until then. */
  changes?: CreditChangeLogEntry[]
}

interface CreditChangeLogEntry {
  name: string
  /** In percent. */
  from: string
  to: string
}

/** Whose share has changed. */
export const buildShareholderChangeLog = (
  rows: readonly { values: Fields; changes: { stored: () => Fields } }[],
): CreditChangeLogEntry[] =>
  rows
    .map(({ values, changes }) => ({
      name: textOf(values.name),
      from: textOf(changes.stored().proportion),
      to: textOf(values.proportion),
    }))
    .filter(({ from, to }) => from && Number(from) !== Number(to))
