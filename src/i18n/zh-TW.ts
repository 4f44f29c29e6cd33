import kitTexts from 'vant/es/locale/lang/zh-TW'
import texts from 'virtual:traditional-texts'

export { kitTexts, texts }
