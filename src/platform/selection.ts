import { onScopeDispose } from 'vue'

export const selectTextOf = (element: Element): void => void getSelection()?.selectAllChildren(element)

export const clearSelection = (): void => void getSelection()?.removeAllRanges()

/** Tells of every change of the selected text; an empty one when nothing is selected any longer. */
export function useSelectedText(listener: (text: string) => void): void {
  const change = () => listener(String(getSelection() ?? ''))
  document.addEventListener('selectionchange', change)
  onScopeDispose(() => document.removeEventListener('selectionchange', change))
}
