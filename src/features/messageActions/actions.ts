/** Something that the user can do with a message. */
export interface MessageAction {
  text: string
  icon: string
  /** Whether it is chosen, where a choice stays, as with a like. */
  isOn?: boolean
  /** How it stands under a message: by its icon alone, or not at all. A long press offers it with its words. */
  below?: 'icon' | 'nothing'
  run: () => void
}
