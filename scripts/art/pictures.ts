import englishPictures from '../../src/i18n/en/mainTexts/pictures.json'
import { stillLifes } from './scenes/stillLifes.ts'

export interface Picture {
  /** Below public/static; its ending says the format. */
  path: string
  /** Width and height on the phone; the file has three pixels for each. */
  size: [number, number]
  /** The component in scenes/ that draws it, and what it is given. */
  scene: string
  props?: Record<string, unknown>
  /** Its words come from english.json. */
  isEnglish?: boolean
  /** A film: how long its animations run. */
  seconds?: number
}

type Look = { size: number } & Record<string, unknown>

/** Pictures of one look: a file for each name of a lucide icon. */
const icons = (folder: string, { size, ...look }: Look, files: Record<string, string>): Picture[] =>
  Object.entries(files).map(([file, icon]) => ({
    path: folder + file,
    size: [size, size],
    scene: 'IconPicture',
    props: { icon, ...look },
  }))

const round = { size: 64, round: true, colour: 'brand', ground: 'brand-soft' }
const danger = { colour: 'danger', ground: 'danger-soft' }
const gold = { colour: 'gold', ground: 'gold-soft' }
/** A jpg has no see-through corners, so its ground goes to the edge. */
const square = { size: 48, colour: 'brand', ground: 'brand-soft' }

const person = (
  path: string,
  ground: string,
  coat: string,
  face?: { hair: string; cut: string; glasses?: boolean },
): Picture => ({
  path,
  size: [80, 80],
  scene: 'PersonAvatar',
  props: { ground, coat, ...face },
})

/** The cards of a ladder of memberships, from the first level on. */
const cards = (files: string[], grounds: [ground: string, leaf: string, ring: string][]): Picture[] =>
  files.map((path, i) => {
    const [ground, leaf, ring] = grounds[i]!
    return { path, size: [342, 180], scene: 'MemberCardGround', props: { ground, leaf, ring, level: i + 1 } }
  })

const originals: Picture[] = [
  // The app itself
  { path: 'logo.png', size: [160, 160], scene: 'LogoMark' },
  { path: 'share-default.png', size: [160, 160], scene: 'LogoMark' },
  { path: 'loading.mp4', size: [360, 640], scene: 'LaunchFilm', seconds: 4 },
  { path: 'tabbar/quorvane_ai.jpg', size: [80, 80], scene: 'AssistantAvatar' },
  { path: 'shejiaoziliao/Quorvane.png', size: [120, 120], scene: 'MascotPicture' },

  // Looks of a digital human
  { path: 'yuantu.png', size: [112, 112], scene: 'StyledPortrait', props: { style: 'real' } },
  { path: '3dtonghua.png', size: [112, 112], scene: 'StyledPortrait', props: { style: 'toy' } },
  { path: 'saibopengke.png', size: [112, 112], scene: 'StyledPortrait', props: { style: 'neon' } },

  // Onboarding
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

  // People
  person('icons/default-avatar.png', '#e6e9ef', '#aeb5c3'),
  person('avatar/default-avatar-01.jpg', '#e6e9ef', '#aeb5c3'),
  person('shejiaoziliao/logo1.png', '#dce6f7', '#5b7fc4', { hair: '#2f3442', cut: 'short' }),
  person('shejiaoziliao/logo2.png', '#f6e3d3', '#c9805c', { hair: '#4b3329', cut: 'bob' }),
  person('shejiaoziliao/logo3.png', '#dcebe3', '#6d9e88', { hair: '#2f3442', cut: 'parted', glasses: true }),
  person('shejiaoziliao/logo4.png', '#e9e1f2', '#8f78b4', { hair: '#33282c', cut: 'bun' }),
  person('shejiaoziliao/logo5.png', '#f5ecd0', '#4c5a70', { hair: '#5a3f2e', cut: 'curly' }),
  person('shejiaoziliao/logo6.png', '#d9ebee', '#f7f8fa', { hair: '#2f3442', cut: 'long' }),
  ...Object.entries({
    zhoumingyuan: 'mountains',
    zhouyiheng: 'sea',
    xuqinghe: 'seedling',
    chenjing: 'tea',
    luwenzhu: 'bamboo',
  }).map(([name, view]): Picture => ({ path: `people/${name}.webp`, size: [80, 80], scene: 'ViewAvatar', props: { view } })),

  person('people/zhaolinchuan.webp', '#dce6f7', '#3f5f9c', { hair: '#2f3442', cut: 'parted' }),
  person('people/chenyu.webp', '#f5ecd0', '#7a9a6d', { hair: '#2f3442', cut: 'short', glasses: true }),
  person('people/songhuaijin.webp', '#ece3d8', '#a05f45', { hair: '#6b6a70', cut: 'short' }),
  person('people/heyining.webp', '#dcebe3', '#f7f8fa', { hair: '#33282c', cut: 'bob' }),
  person('people/fangjibai.webp', '#e3e6ec', '#2b3346', { hair: '#3a3540', cut: 'parted', glasses: true }),
  person('people/yeshuyao.webp', '#f6e0e4', '#c4627b', { hair: '#4b3329', cut: 'long' }),
  person('people/wenruotang.webp', '#e9e1f2', '#6f8fb5', { hair: '#33282c', cut: 'bun', glasses: true }),
  person('people/chengyihang.webp', '#d9ebee', '#31566b', { hair: '#2f3442', cut: 'short' }),
  person('people/gunanxing.webp', '#f6e3d3', '#3c3a44', { hair: '#5a3f2e', cut: 'curly' }),

  person('people/chenmo.webp', '#e3e6ec', '#5b7fc4', { hair: '#2f3442', cut: 'short' }),
  person('people/zhouyutong.webp', '#f5ecd0', '#c4627b', { hair: '#4b3329', cut: 'bob', glasses: true }),
  person('people/zhaoqiming.webp', '#dcebe3', '#2b3346', { hair: '#6b6a70', cut: 'parted' }),
  person('people/sunyiran.webp', '#dce6f7', '#f7f8fa', { hair: '#33282c', cut: 'long' }),
  person('people/majunjie.webp', '#ece3d8', '#c9805c', { hair: '#2f3442', cut: 'curly' }),
  person('people/hejing.webp', '#e9e1f2', '#8f78b4', { hair: '#3a3540', cut: 'bun' }),
  person('people/wuguifang.webp', '#d9ebee', '#6d9e88', { hair: '#6b6a70', cut: 'bun' }),

  // Business items
  ...Object.keys(stillLifes).map((what): Picture => ({
    path: `items/${what}.webp`,
    size: [160, 120],
    scene: 'StillLife',
    props: { what },
  })),
  ...['gears', 'containers'].map((what): Picture => ({
    path: `items/${what}.webm`,
    size: [120, 160],
    scene: 'StillLife',
    props: { what, seconds: 2 },
    seconds: 2,
  })),

  // Groups
  ...icons(
    'news/',
    { ...square, size: 64 },
    {
      'default_group_avatar.png': 'UsersRound',
      'free_avatar.png': 'MessagesSquare',
      'task_avatar.png': 'ListTodo',
      'invite_avatar.png': 'UserPlus',
    },
  ),

  // Guides
  { path: 'images/aa.jpg', size: [300, 140], scene: 'GuidePublish' },
  { path: 'images/bb.jpg', size: [300, 140], scene: 'GuideCredit' },
  { path: 'images/cc.jpg', size: [300, 140], scene: 'GuideSaved' },
  { path: 'finger-yindao.png', size: [48, 80], scene: 'SwipeHand' },

  // Memberships
  ...cards(
    ['newcomer.png', 'outstanding.png', 'leader.png', 'elite_persio.png'],
    [
      ['#f8ecd0', '#f1dcae', '#ecd4a0'],
      ['#f3dfb2', '#ebcf94', '#e4c482'],
      ['#ecd195', '#e0bd74', '#d8b266'],
      ['#e3c07a', '#d3a857', '#c99d4b'],
    ],
  ),
  ...cards(
    ['professional.png', 'elite.png', 'premium.png', 'supreme.png'],
    [
      ['#ece9e2', '#ded8cb', '#d5cebf'],
      ['#ebe3d2', '#dccfb3', '#d3c4a4'],
      ['#ecdcb9', '#dec797', '#d5bb86'],
      ['#e6c98c', '#d6b069', '#cca45a'],
    ],
  ),
  ...cards(
    ['personVip/pilot.png', 'personVip/jiechu.png', 'personVip/zhangduo.png'],
    [
      ['#f9d3b8', '#f2bd99', '#edb28a'],
      ['#ccd0e6', '#b3b9da', '#a7aed4'],
      ['#f0dcae', '#e2c588', '#d9ba79'],
    ],
  ),
  { path: 'laxin/vipkey.png', size: [120, 120], scene: 'MascotWithCrown' },
  ...icons('', { ...round, size: 96, ...gold }, { 'qyjtg.png': 'BadgeCheck' }),

  // Invitations and draws
  { path: 'gift.png', size: [120, 120], scene: 'GiftPicture' },
  { path: 'lottery/fuwa.png', size: [160, 160], scene: 'MascotWithGift' },
  { path: 'images/lottery_gift.png', size: [160, 160], scene: 'MascotWithGift' },
  { path: 'lottery/choujiangtitle.png', size: [390, 128], scene: 'DrawTitle' },
  { path: 'lottery/fxhb8.jpg', size: [740, 1110], scene: 'InvitePoster' },
  { path: 'posters/expo.png', size: [390, 200], scene: 'PosterCall' },
  { path: 'lotteryxin/lotteryluodiye.jpg', size: [390, 320], scene: 'LandingPicture' },
  ...icons('lotteryxin/', square, {
    'lottery1.jpg': 'BotMessageSquare',
    'lottery2.jpg': 'MessagesSquare',
    'lottery3.jpg': 'PanelsTopLeft',
    'lottery4.jpg': 'ScanFace',
  }),
  ...icons('', round, { 'lottery/lianjie.png': 'Link', 'lottery/haibao.png': 'Image' }),
  ...icons('', { ...round, ...gold }, { 'images/medal_icon.png': 'Medal' }),

  // What the assistant offers and makes
  ...icons('quoraiurl/', square, { 'renwutongzhi.jpg': 'ListTodo' }),
  ...icons('', round, { 'quota-yujing.png': 'Gauge' }),
  ...icons('', { ...round, ...danger }, { 'quota-err.png': 'BatteryWarning', 'quota-danger.png': 'BatteryLow' }),

  // Kinds of decision, each in its own colour
  ...Object.entries({
    life: ['#f59e0b', 'Sun'],
    investment: ['#1e40af', 'ChartNoAxesCombined'],
    product: ['#7c3aed', 'Box'],
    hr: ['#4f46e5', 'UsersRound'],
    market: ['#ea580c', 'Compass'],
    strategy: ['#1f2937', 'Mountain'],
    management: ['#0891b2', 'Network'],
    advertising: ['#db2777', 'Megaphone'],
    finance: ['#065f46', 'Landmark'],
  }).flatMap(([kind, [ground, icon = '']]) =>
    icons('decsionType/', { size: 96, round: true, colour: 'surface', ground }, { [`${kind}.png`]: icon }),
  ),
]

const inEnglish = (original: Picture): Picture[] => {
  const path = (englishPictures as Record<string, string>)[`/static/${original.path}`]
  return path ? [{ ...original, path: path.replace('/static/', ''), isEnglish: true }] : []
}
export const pictures: Picture[] = [...originals, ...originals.flatMap(inEnglish)]

export interface Sound {
  path: string
  /** Bell notes: frequency in hertz and start in seconds. */
  notes: [number, number][]
}

export const sounds: Sound[] = [
  {
    path: 'audio/encourage/encourage.mp3',
    notes: [
      [659, 0],
      [784, 0.12],
      [1047, 0.24],
      [1319, 0.4],
    ],
  },
]
