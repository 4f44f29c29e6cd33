import { chooseAction } from '../feedback'

/**
 * For services that only a phone has: in a browser the user says how they answer, the second way being a failure. Answers which
 * way it was, and rejects as the phone does.
 */
export async function playService(title: string, answers: [string, string, ...string[]], cancelText = '取消'): Promise<number> {
  const choice = await chooseAction(answers, { title, cancelText })
  if (choice === 'cancelled') throw new DOMException('', 'AbortError')
  if (choice === 1) throw new Error('The stand-in failed as it was told to')
  return choice
}
