import { answerMessage, dataOf, fieldsOf, numberOf, rowsOf, splitTexts, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** What a company says of itself to raise its credit. The server knows by the session whose it is. */

const FOLDER = '/client/credit'

/** Answers the server's word, if it has any. */
async function save(path: string, body: object): Promise<{ id: string; message: string }> {
  const answer = await httpPost(`${FOLDER}/${path}`, body, { silent: true, accept: true })
  return { id: textOf(dataOf(answer).id), message: answerMessage(answer) }
}

const load = async (path: string): Promise<unknown> =>
  fieldsOf(await httpGet(`${FOLDER}/${path}`, undefined, { silent: true, accept: true })).data

export type ShareholderAuthRow = {
  name: string
  identity: string
  /** A decimal number as text. */
  asset: string
}

export const listShareholderAuth = async (): Promise<ShareholderAuthRow[]> =>
  rowsOf(await load('shareholders/list')).map(row => ({
    name: textOf(row.name),
    identity: textOf(row.identity),
    asset: textOf(row.asset),
  }))

export const saveShareholderAuth = (rows: readonly ShareholderAuthRow[]) => save('shareholders/batchSaveData', rows)

export type OfficeSceneRecord = {
  employees: { nickName: string; realName: string; isVerified: boolean }[]
  /** Pictures and films. */
  files: string[]
}

export async function getOfficeScene(): Promise<OfficeSceneRecord> {
  const data = fieldsOf(await load('scenerys'))
  return {
    employees: rowsOf(data.userList).map(row => ({
      nickName: textOf(row.nickName),
      realName: textOf(row.realName),
      isVerified: numberOf(row.realNameStatus) === 1,
    })),
    files: splitTexts(data.filePath),
  }
}

export const saveOfficeScene = (files: readonly string[]) => save('scenerys', { filePath: files.join() })

const QUALITY_FILES = ['qualityFilePath', 'productFilePath', 'siteVideoFilePath'] as const
export type QualityFile = (typeof QUALITY_FILES)[number]

/** The proofs of how good a company's products are, or its services. */
export type QualityAuthRecord = Record<QualityFile, string[]> & {
  /** Empty before the first save. */
  id: string
  /** 0 for products, 1 for services. */
  type: number
}

export const listQualityAuth = async (): Promise<QualityAuthRecord[]> =>
  [await load('qualitys')].flat().flatMap(record => {
    const { id, type, qualityFilePath, productFilePath, siteVideoFilePath } = fieldsOf(record)
    if (type === undefined) return []
    return {
      id: textOf(id),
      type: numberOf(type),
      qualityFilePath: splitTexts(qualityFilePath),
      productFilePath: splitTexts(productFilePath),
      siteVideoFilePath: splitTexts(siteVideoFilePath),
    }
  })

export const saveQualityAuth = ({ id, type, ...files }: QualityAuthRecord) =>
  save('qualitys', {
    ...Object.fromEntries(QUALITY_FILES.map(name => [name, files[name].join()])),
    type,
    id: id || undefined,
  })
