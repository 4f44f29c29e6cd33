import type { Component } from 'vue'
import type { PartKind } from '../types'
import AnswerPart from './AnswerPart.vue'
import FilesPart from './FilesPart.vue'
import ItemsPart from './ItemsPart.vue'
import NoticePart from './NoticePart.vue'
import PicturesPart from './PicturesPart.vue'
import QuotePart from './QuotePart.vue'
import TextPart from './TextPart.vue'
import VideoPart from './VideoPart.vue'

/** Draws each kind of part, with the props `part` and `message`. */
export const PARTS: Readonly<Partial<Record<PartKind, Component>>> = {
  answer: AnswerPart,
  files: FilesPart,
  items: ItemsPart,
  notice: NoticePart,
  pictures: PicturesPart,
  quote: QuotePart,
  text: TextPart,
  video: VideoPart,
}
