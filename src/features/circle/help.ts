/** What help can be about. Sent as they stand. */
export const HELP_CATEGORIES = ['教育', '科技', '市场', '供产品', '投融资', '政策', '其他'] as const

/** How urgent a request is, from the least on. */
export const HELP_URGENCY_LEVELS = ['不紧急', '一般', '比较紧急', '极为紧急'] as const
