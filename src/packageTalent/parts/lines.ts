/** "1. ", "2、", "3)", "(4)" and the like. */
const NUMBER = /^(?:\d+(?:\s*(?:[.．](?!\d)|[)\]])|、)|\(\d+\)|（\d+）)/

/** A text as a numbered list: its lines, or the parts of a single one between semicolons. A line with a number of its own keeps it. */
export function numberedLines(text: string): string[] {
  const split = (by: RegExp) =>
    text
      .split(by)
      .map(line => line.trim())
      .filter(Boolean)
  const lines = split(/[\r\n]+/)
  return (lines.length > 1 ? lines : split(/[；;]/)).map((line, i) => (NUMBER.test(line) ? line : `${i + 1}. ${line}`))
}
