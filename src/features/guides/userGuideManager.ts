import { translateText } from '@/i18n'
import { storage } from '@/platform/storage'
import type { SpotlightGuideStep } from './spotlightSteps'

const SEEN_KEY = 'user_first_login_completed'

/** Nothing asks this yet: whether the user has seen what the home tab can do. */
export const userGuideManager = {
  shouldShowGuide: (): boolean => !storage.get(SEEN_KEY),

  markGuideCompleted(): void {
    storage.set('user_guide_completed', true)
    storage.set('guide_version', '1.0.0')
    storage.set(SEEN_KEY, true)
  },

  /** Forgets which version was seen, not that the guide was. */
  resetGuide(): void {
    storage.remove('user_guide_completed')
    storage.remove('guide_version')
  },

  getDefaultSteps: (): SpotlightGuideStep[] => [
    {
      title: translateText('发布您的商务需求'),
      description: translateText('AI发布：输入需求'),
      subDescription: translateText('AI自动生成专业内容，一键发布！'),
      highlightSelector: '#publish-btn',
      highlightShape: 'rectangle',
    },
    {
      title: translateText('合作缺信任？'),
      description: translateText('信用无佐证？查征信贵？'),
      subDescription: translateText('点这里，一键出企业信用报告，低成本控风险！'),
      highlightSelector: '#location-icon',
      highlightOffset: { x: 20, y: 60 },
    },
    {
      title: translateText('把重要资讯，潜在合作'),
      description: translateText('收藏起来，精准捕获商机！'),
      highlightSelector: '#favorites-btn',
      highlightShape: 'rectangle',
      buttonText: translateText('知道了'),
    },
  ],
}
