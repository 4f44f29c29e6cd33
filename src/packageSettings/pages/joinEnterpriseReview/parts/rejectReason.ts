export const JOIN_REJECT_REASONS = ['无法核实身份信息', '非本企业员工', '申请信息不完整', '重复申请'] as const

const OWN_WORDS = /* sent */ '其他原因：'

/** What the applicant is told: the reviewer's own words before a ready reason; empty without either. */
export function rejectReasonOf(typed: string, chosen = ''): string {
  const text = typed.trim()
  if (!text) return chosen
  return text.startsWith(OWN_WORDS) ? text : OWN_WORDS + text
}
