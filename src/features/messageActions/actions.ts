/** Something that the user can do with a message. */
export interface MessageAction {
  text: string
  icon: string
  /** Whether it is chosen, where a choice stays, as with a like. */
  isOn?: boolean
  run: () => void
}
