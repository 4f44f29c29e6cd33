import type { Industry, Position } from '@/api/recruitment'
import { firstWords, JOB_NATURES, jobNatureOf, wordsOf } from '@/api/recruitmentRecords'
import { textOf } from '@/core/answer'
import type { FieldRules } from '@/features/forms/fields'
import { choiceField, tagsField } from '@/features/forms/kinds'
import { translateText } from '@/i18n'
import PageField from './PageField.vue'

/** Fields that jobs and résumés share. */

interface Texts {
  placeholder: string
  required?: string
}

/** A job of the server's catalogue, or with `typed` any other too, which has no id. */
export const positionField = (
  label: string,
  { placeholder, required, typed }: Texts & { typed?: boolean },
): FieldRules<Position | undefined> => ({
  name: 'position',
  label,
  placeholder,
  initial: undefined,
  control: PageField,
  props: {
    page: '/packageTalent/pages/searchPosition/searchPosition',
    query: { typed },
    event: 'selectPosition',
    show: (position?: Position) => position?.name ?? '',
  },
  required: !!required,
  check: position => (position?.id ? undefined : required),
})

export const natureField = (label: string): FieldRules<number> => ({
  ...choiceField('jobNature', JOB_NATURES),
  label,
  read: jobNatureOf,
  write: place => ({ jobNature: String(place), jobType: JOB_NATURES[place === 1 ? 1 : 0] }),
})

export const skillsField = (addText: string): FieldRules<readonly string[]> => ({
  ...tagsField('skillTag', '技能标签'),
  props: { addText, split: wordsOf },
  read: ({ skillTag, skillTags, skills, tags }) => firstWords(skillTag, skillTags, skills, tags),
})

export const industriesField = (label: string, { placeholder, required }: Texts): FieldRules<readonly Industry[]> => ({
  name: 'industries',
  label,
  placeholder,
  initial: [],
  control: PageField,
  props: {
    page: '/packageTalent/pages/whichIndustry/whichIndustry',
    event: 'industriesSelected',
    show: (industries: readonly Industry[]) => industries.map(({ name }) => translateText(name)).join(translateText('、')),
  },
  required: !!required,
  check: industries => (industries.length ? undefined : required),
  read: ({ industryTagName, industryTagCode, industry }) => {
    const codes = textOf(industryTagCode).split(',')
    return textOf(industryTagName, industry)
      .split(/[,，]/)
      .map((name, i) => ({ name: name.trim(), code: codes[i]?.trim() ?? '' }))
      .filter(({ name }) => name)
  },
  write: industries => {
    const names = industries.map(({ name }) => name).join()
    return { industry: names, industryTagName: names, industryTagCode: industries.map(({ code }) => code).join() }
  },
})
