/*
 * Keeps each account's knowledge files and folders in memory and serves them as one folder's
 * contents or as a tree of folders. Both kinds are the same flat Entry rows, linked by parent, so
 * nesting is worked out when it is asked for. The routes change the arrays and rows of shelfOf in
 * place. Saving the digital human's text writes it to the social profile and adds a file to the
 * system folder.
 */
import { Hono } from 'hono'
import type { Fields } from '@/core/answer'
import { ok, refuse, type Env, type Family } from '../server'
import { isLikeDemo, perAccount, timeText } from '../world'
import { socialProfileOf } from './mineSocialProfile'

interface Entry {
  id: number
  name: string
  parent: number | null
  updatedAt: string
  systemCode?: string
  size?: number
  storagePath?: string
}

let lastId = 100
const entry = (name: string, parent: number | null, rest: Partial<Entry> = {}): Entry => ({
  id: ++lastId,
  name,
  parent,
  updatedAt: timeText(),
  ...rest,
})
/**
 * The stored name may differ from the shown one, so several entries can open the same document:
 * 知夏科技简介.pdf opens 产品手册.pdf.
 */
const file = (name: string, parent: number | null, size: number, stored = name) =>
  entry(name, parent, { size, storagePath: `/client/storage/fetch/${stored}` })

/** Folders and files of a person, each in its folder; null is the top. */
const shelfOf = perAccount(account => {
  // This folder has to stay first in the list, because saving the digital human's text files it
  // under folders[0]. Its systemCode bars it from being renamed or deleted, which keeps it there.
  const human = entry('数字人知识库', null, { systemCode: 'DIGITAL_HUMAN' })
  if (!isLikeDemo(account)) return { folders: [human], files: [] }
  const contracts = entry('合同与报价', null)
  return {
    folders: [human, contracts],
    files: [
      file('产品手册.pdf', null, 1_258_291),
      file('型材库存.webp', null, 86_412),
      file('报价说明.txt', contracts.id, 1536),
      file('知夏科技简介.pdf', human.id, 642_000, '产品手册.pdf'),
    ],
  }
})

/**
 * Clients know a file's parent as folderId; folders go out with parent as it is.
 */
const withFolder = ({ parent, ...rest }: Entry) => ({ ...rest, folderId: parent })
/**
 * A missing or empty id becomes null, the top. The text 101 becomes the number 101, since parents
 * are compared with ===.
 */
const parentOf = (value: unknown) => (value ? Number(value) : null)

export default {
  signedIn: new Hono<Env>()
    .get('/client/knowledge-file/list', c => {
      const parent = parentOf(c.req.query('parentId'))
      const { folders, files } = shelfOf(c.var.account)
      const isHere = (one: Entry) => one.parent === parent
      return c.json(ok({ folders: folders.filter(isHere), files: files.filter(isHere).map(withFolder) }))
    })
    .get('/client/knowledge-folder/tree', c => {
      const { folders } = shelfOf(c.var.account)
      // Starts from null and calls itself with each folder's id; a folder with nothing below it
      // gets an empty folderChildren.
      const below = (parent: number | null): object[] =>
        folders.filter(one => one.parent === parent).map(one => ({ ...one, folderChildren: below(one.id) }))
      return c.json(ok({ id: 0, name: '知识库', folderChildren: below(null) }))
    })
    .post('/client/knowledge-file/record', async c => {
      const { name, size, storagePath, folderId } = await c.req.json<Fields>()
      const added = entry(String(name), parentOf(folderId), { size: Number(size), storagePath: String(storagePath) })
      shelfOf(c.var.account).files.push(added)
      return c.json(ok({ id: added.id }))
    })
    .post('/client/mine/social/profile/digital-human/knowledge/save', async c => {
      const { folders, files } = shelfOf(c.var.account)
      const { knowledgeWork } = await c.req.json<Fields>()
      const text = String(knowledgeWork)
      socialProfileOf(c.var.account).digitalHumanKnowledgeWork = text
      // The file is named after the text's first 12 characters. Its size is counted in UTF-8
      // bytes, so four Chinese characters make 12.
      files.push(file(`${text.slice(0, 12)}.txt`, folders[0]!.id, Buffer.byteLength(text), '报价说明.txt'))
      return c.json(ok(null))
    })
    .post('/client/knowledge-folder/create', async c => {
      const { name, parentId } = await c.req.json<Fields>()
      const { folders } = shelfOf(c.var.account)
      const parent = parentOf(parentId)
      // Names must be unique only within one parent; the same name may stand in another folder.
      if (folders.some(one => one.parent === parent && one.name === name)) return c.json(refuse('已有同名文件夹'))
      folders.push(entry(String(name), parent))
      return c.json(ok(null))
    })
    .post('/client/:kind{knowledge-file|knowledge-folder}/:action{rename|delete}', async c => {
      const shelf = shelfOf(c.var.account)
      const rows = c.req.param('kind') === 'knowledge-file' ? shelf.files : shelf.folders
      // A request may carry its id in the query and have no body, so a body that can't be parsed
      // counts as empty.
      const body = await c.req.json<Fields>().catch((): Fields => ({}))
      // The query's id goes before the body's, and both are compared as text because a row's id is
      // a number.
      const found = rows.find(one => String(one.id) === String(c.req.query('id') ?? body.id))
      // System folders are refused with the same words as an id that isn't there.
      if (!found || found.systemCode) return c.json(refuse('文件不存在'))
      if (c.req.param('action') === 'rename') found.name = String(body.name)
      else rows.splice(rows.indexOf(found), 1)
      return c.json(ok(null))
    }),
} satisfies Family
