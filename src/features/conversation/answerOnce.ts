import type { Answerer, AnswerSink, Conversation, Question } from './types'

/** Answers with what a single request brings, for questions that are not the agent's. Once the user has stopped it, nothing is shown. */
export const answerOnce =
  <Answer>(
    fetch: (question: Question, conversation: Conversation) => Promise<Answer>,
    show: (answer: Answer, sink: AnswerSink, conversation: Conversation) => void,
    failureText: (failure: unknown) => string,
  ): Answerer =>
  (question, sink, conversation) => {
    let isStopped = false
    fetch(question, conversation).then(
      answer => {
        if (isStopped) return
        show(answer, sink, conversation)
        sink.end()
      },
      failure => sink.fail(failureText(failure)),
    )
    return () => void (isStopped = true)
  }
