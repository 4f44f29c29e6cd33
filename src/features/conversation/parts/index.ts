import type { Cards } from '../types'
import AnswerPart from './AnswerPart.vue'
import FilesPart from './FilesPart.vue'
import ItemsPart from './ItemsPart.vue'
import NoticePart from './NoticePart.vue'
import PicturesPart from './PicturesPart.vue'
import PriceNote from './PriceNote.vue'
import QuotePart from './QuotePart.vue'
import TextPart from './TextPart.vue'
import VideoPart from './VideoPart.vue'

export const COMMON_CARDS: Cards = {
  answer: AnswerPart,
  files: FilesPart,
  items: ItemsPart,
  notice: NoticePart,
  pictures: PicturesPart,
  price: PriceNote,
  quote: QuotePart,
  text: TextPart,
  video: VideoPart,
}
