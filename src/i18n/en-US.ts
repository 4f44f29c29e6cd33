import kitTexts from 'vant/es/locale/lang/en-US'
import { texts } from './en'

export { kitTexts, texts }
