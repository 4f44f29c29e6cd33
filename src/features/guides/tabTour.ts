import { NEW_USER_GUIDE_STAGES, type NewUserGuideStage } from '@/core/newUserGuide'
import type { ConversationGuideStep } from './guideSteps'

/** A tab on a new user's tour, and what is shown there. Titles are still to be translated. */
export interface TourStop {
  stage: NewUserGuideStage
  page: string
  steps: ConversationGuideStep[]
}

/** The page's own entry in the tab bar. */
const entry = (stage: NewUserGuideStage, cardOffset: number, title: string): ConversationGuideStep => ({
  target: `.tab-item--${stage}-guide-target`,
  highlightSize: 68,
  highlightRadius: 999,
  cardOffset,
  title,
})

const { HOME, BENEFACTOR, WORK, MY } = NEW_USER_GUIDE_STAGES

/** The tabs in the order in which a new user is led through them, after the conversation page. */
export const TAB_TOUR: readonly TourStop[] = [
  {
    stage: HOME,
    page: 'pages/home/home',
    steps: [
      {
        target: '.home-guide-tabs-target',
        placement: 'bottom',
        highlightRadius: 8,
        cardOffset: 40,
        title: '这里浏览你需要的商机',
      },
      {
        target: '#publish-btn',
        placement: 'bottom',
        highlightPadding: 5,
        highlightRadius: 999,
        highlightBorderWidth: 5,
        cardOffset: 30,
        title: '点击【+】发布你的商机',
      },
      { type: 'realNameAuth', placement: 'bottom', cardOffset: 42, title: '实名认证即可发布商务内容' },
    ],
  },
  {
    stage: BENEFACTOR,
    page: 'pages/benefactor/benefactor',
    steps: [
      entry(BENEFACTOR, 42, '点击【圈层】即可发现好友'),
      {
        target: '.profile-preference-btn',
        highlightRadius: 999,
        cardOffset: 22,
        title: '点击【偏好】进行向下或者向上社交拓展你的人脉',
      },
    ],
  },
  { stage: WORK, page: 'pages/work/work', steps: [entry(WORK, 34, '点击【工作】开始你的Automation')] },
  {
    stage: MY,
    page: 'pages/my/my',
    steps: [
      entry(MY, 34, '点击【我的】开通会员'),
      {
        target: '.personal-member-guide-target',
        placement: 'bottom',
        highlightPadding: 2,
        highlightRadius: 8,
        cardOffset: 26,
        title: '点击【个人会员】升级你的圈层',
        showSkip: false,
        nextText: '知道了',
      },
    ],
  },
]
