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
  { path: 'shejiaoziliao/logo1.png', size: [80, 80], scene: 'PersonAvatar', props: { ground: '#dce6f7', coat: '#5b7fc4', hair: '#2f3442', cut: 'short' } },
  { path: 'shejiaoziliao/logo2.png', size: [80, 80], scene: 'PersonAvatar', props: { ground: '#f6e3d3', coat: '#c9805c', hair: '#4b3329', cut: 'bob' } },
  { path: 'shejiaoziliao/logo3.png', size: [80, 80], scene: 'PersonAvatar', props: { ground: '#dcebe3', coat: '#6d9e88', hair: '#2f3442', cut: 'parted', glasses: true } },
  { path: 'shejiaoziliao/logo4.png', size: [80, 80], scene: 'PersonAvatar', props: { ground: '#e9e1f2', coat: '#8f78b4', hair: '#33282c', cut: 'bun' } },
  { path: 'shejiaoziliao/logo5.png', size: [80, 80], scene: 'PersonAvatar', props: { ground: '#f5ecd0', coat: '#4c5a70', hair: '#5a3f2e', cut: 'curly' } },
  { path: 'shejiaoziliao/logo6.png', size: [80, 80], scene: 'PersonAvatar', props: { ground: '#d9ebee', coat: '#f7f8fa', hair: '#2f3442', cut: 'long' } },
  { path: 'icons/default-avatar.png', size: [80, 80], scene: 'PersonAvatar', props: { ground: '#e6e9ef', coat: '#aeb5c3' } },
  { path: 'shejiaoziliao/Quorvane.png', size: [120, 120], scene: 'MascotPicture' },
  { path: 'shejiaoziliao/Quorvane2.png', size: [120, 120], scene: 'MascotPicture', props: { happy: true } },
]
