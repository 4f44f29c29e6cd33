/** How the opposition says that it has nothing left to say against the plan. */
const DEBATE_AGREEMENT_PATTERNS = [
  /好的[，,\s]*我没有什么问题了/g,
  /我没有什么问题了/g,
  /我没有问题了/g,
  /我同意(.*?)观点/g,
  /我认为(.*?)说得对/g,
  /我觉得(.*?)有道理/g,
  /我赞同(.*?)看法/g,
  /我接受(.*?)观点/g,
  /确实如此/g,
  /你说得对/g,
  /我承认(.*?)正确/g,
  /我没有其他问题/g,
  /我没有异议/g,
  /我同意结束/g,
  /辩论可以结束了/g,
  /我们达成了共识/g,
]

const NEGATION = /不(?![错仅但])|没(?!错)|未|并非|绝非/
/** What stands right before a sign of agreement, within its clause: it may deny it. */
const LAST_WORDS = /[^，。！？；：、,.!?;:\s]{0,4}$/

const isDenied = ({ index, 1: between = '', input }: RegExpExecArray): boolean =>
  NEGATION.test(between) || NEGATION.test(LAST_WORDS.exec(input.slice(0, index))![0])

export const isAgreementReply = (text: string): boolean =>
  DEBATE_AGREEMENT_PATTERNS.some(pattern => [...text.matchAll(pattern)].some(match => !isDenied(match)))
