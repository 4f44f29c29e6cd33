export interface Picture {
  /** Below public/static. */
  path: string
  /** Width and height on the phone; the file has three pixels for each. */
  size: [number, number]
  /** The component in scenes/ that draws it, and what it is given. */
  scene: string
  props?: Record<string, unknown>
  /** A film: how long its animations run. */
  seconds?: number
}

export const pictures: Picture[] = [
  { path: 'logo.png', size: [160, 160], scene: 'LogoMark' },
  { path: 'loading.mp4', size: [360, 640], scene: 'LaunchFilm', seconds: 4 },
  { path: 'kaipinglogo.png', size: [390, 104], scene: 'LogoLine' },
  { path: 'kpbg1.png', size: [390, 844], scene: 'SlideAgent' },
  { path: 'kpbg2.png', size: [390, 844], scene: 'SlideMarket' },
  { path: 'kpbg3.png', size: [390, 844], scene: 'SlideCredit' },
  {
    path: 'wenzi1.png',
    size: [390, 136],
    scene: 'SlideText',
    props: { title: '和智能体聊出方案', hint: '深度思考、联网搜索，直接写成文档' },
  },
  {
    path: 'wenzi2.png',
    size: [390, 136],
    scene: 'SlideText',
    props: { title: '找到合适的伙伴与商机', hint: '供应、求购、融资、招商，都在这里' },
  },
  {
    path: 'wenzi3.png',
    size: [390, 136],
    scene: 'SlideText',
    props: { title: '把企业信用经营好', hint: '看得见分数，也知道怎样提升' },
  },
]
