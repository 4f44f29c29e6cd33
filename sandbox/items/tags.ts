const TAGS = ['铝型材', '融资', '智能制造', '招商', '培训', '会展', '采购', '合伙', '咨询', '设备', '新材料']

/** Words of the text that are worth a tag. */
export const tagsIn = (text: string): string[] => TAGS.filter(tag => text.includes(tag))
