import { fieldsOf, firstOf, numberOf, splitTexts, textOf, type Fields } from '@/core/answer'
import { reactionsIn } from '@/features/items/reactions'
import type { Fact } from './facts'

/** What the page of one kind of item tells beside what all of them do. Texts are translated where they are shown. */
export interface ItemDescription {
  /** What a shared link is called, and says, when the item has no words for it. */
  shareTitle: string
  shareContent: string
  /** The first of these fields that says something goes along with a shared link. */
  shareFields?: string[]
  facts: Fact[]
  /** Each a tab of its own, with the same `heading` unless told another. The first also holds the rich text and the pictures. */
  sections: { title: string; heading?: string; fields: string[] }[]
  hasAttachment?: boolean
}

interface ItemCounts {
  likeCount: number
  dislikeCount: number
  commentCount: number
  collectCount: number
}

/** An item as its page shows it. */
export interface ItemDetail extends ItemCounts {
  name: string
  tags: string[]
  /** At the top of the page, and below the text. */
  banner: string[]
  pictures: string[]
  video: string
  richText: string
  attachment: string
  thumbnail: string
  publisher: { userID: string; name: string; avatar: string; company: string; badge: string }
  isLike: boolean
  isDislike: boolean
  isCollect: boolean
  status: number
  /** What only some kinds have. */
  fields: Fields
}

/** Answers without counts keep the ones that are known. */
const countsOf = (source: unknown, known?: ItemCounts): ItemCounts => {
  const counts = fieldsOf(source)
  const count = (name: keyof ItemCounts) => numberOf(counts[name], source ? 0 : (known?.[name] ?? 0))
  return {
    likeCount: count('likeCount'),
    dislikeCount: count('dislikeCount'),
    commentCount: count('commentCount'),
    collectCount: count('collectCount'),
  }
}

/** `listed`: the item as the list of all items has it, where its own record does not tell what the user did with it. */
export function readItem(record: Fields, known?: ItemDetail, listed?: Fields): ItemDetail {
  const user = fieldsOf(record.userInfo)
  const images = splitTexts(record.imgPaths)
  const covers = splitTexts(record.thumbnailPath)
  const banner = covers.length ? covers : images.slice(0, 1)
  const landing = splitTexts(firstOf(record.landImgPath, record.landingImgPath))
  return {
    name: textOf(record.name),
    tags: splitTexts(record.labels),
    banner,
    pictures: [...new Set([...images, ...landing])].filter(path => !banner.includes(path)),
    video: textOf(record.videoPath),
    richText: textOf(record.fetchText, record.richText),
    attachment: textOf(record.attachmentUrl),
    thumbnail: textOf(record.thumbnailPath),
    publisher: {
      userID: textOf(user.username),
      name: textOf(user.nickName, user.userName),
      avatar: textOf(user.avatar),
      company: textOf(user.company),
      badge: textOf(user.verifyStatus),
    },
    ...(reactionsIn(listed ?? record) ?? { isLike: false, isDislike: false, isCollect: false }),
    ...countsOf(listed ?? record.interaction, known),
    // No state yet is not "published".
    status: numberOf(record.status, -1),
    fields: record,
  }
}
