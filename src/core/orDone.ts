import { isAnswered } from './answer'
import { forThisAccount } from './asker'

/**
 * The answer to a change. Where that fails, the server may have made the change all the same, now or at an earlier try: then `isDone`
 * looks. What nobody can tell counts as failed.
 */
export async function orDone<T>(answer: Promise<T>, isDone: (failure: unknown) => Promise<boolean>): Promise<T | undefined> {
  const checkAccount = forThisAccount()
  try {
    return await answer
  } catch (failure) {
    const look = async () => {
      checkAccount()
      return isDone(failure)
    }
    if (!(await look().catch(() => false))) throw failure
    return undefined
  }
}

/** The same where the server's no is final: it is looked only when no answer came. */
export const orDoneUnheard = <T>(answer: Promise<T>, isDone: () => Promise<boolean>): Promise<T | undefined> =>
  orDone(answer, async failure => !isAnswered(failure) && isDone())
