/** The server paints photos in these; it goes by the names as they stand. */
export const DIGITAL_HUMAN_AVATAR_STYLES: readonly { name: string; picture: string }[] = [
  { name: '现实主义', picture: '/static/yuantu.png' },
  { name: '3D动画', picture: '/static/3dtonghua.png' },
  { name: '赛博朋克', picture: '/static/saibopengke.png' },
]

export const DIGITAL_HUMAN_VOICES: readonly { label: string; code: string }[] = [
  { label: '聆飞逸-男', code: 'x5_lingfeiyi_flow' },
  { label: '聆小璇-女', code: 'x5_lingxiaoxuan_flow' },
  { label: '聆小玥-女', code: 'x5_lingxiaoyue_flow' },
  { label: '聆玉昭-女', code: 'x5_lingyuzhao_flow' },
  { label: '聆玉言-女', code: 'x5_lingyuyan_flow' },
  { label: '聆飞博-男', code: 'x6_lingfeibo_pro' },
  { label: '聆飞哲-男', code: 'x6_feizheChat_pro' },
  { label: '聆飞瀚-男', code: 'x6_pangbainan1_pro' },
]
