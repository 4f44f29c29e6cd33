/** What can be done with a message. Only what its owner listens to is offered. */
export interface MessageActions {
  onLike?: () => void
  onDislike?: () => void
  onExport?: () => void
  onShare?: () => void
  onQuote?: () => void
}
