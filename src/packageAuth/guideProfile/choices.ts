import {
  BriefcaseBusiness,
  Building2,
  ChartNoAxesCombined,
  Factory,
  Globe,
  GraduationCap,
  Handshake,
  HeartPulse,
  Landmark,
  Rocket,
  Shapes,
  ShoppingBag,
  UserRoundSearch,
  Wheat,
} from 'lucide-static'
import { resolveAssetUrl } from '@/core/assets'

/** Names are sent as they stand here. */
export interface Choice {
  name: string
  icon?: string
}

export const GUIDE_AVATAR_PRESETS = [1, 2, 3, 4, 5, 6].map(number => resolveAssetUrl(`/static/shejiaoziliao/logo${number}.png`))

export const GUIDE_INDUSTRIES: Choice[] = [
  { name: '互联网', icon: Globe },
  { name: '金融投资', icon: ChartNoAxesCombined },
  { name: '制造业', icon: Factory },
  { name: '消费零售', icon: ShoppingBag },
  { name: '医疗健康', icon: HeartPulse },
  { name: '教育文创', icon: GraduationCap },
  { name: '房产建筑', icon: Building2 },
  { name: '农业能源', icon: Wheat },
  { name: '其他', icon: Shapes },
]

export const GUIDE_IDENTITIES: (Choice & { goals: string[] })[] = [
  {
    name: '创业者 / 老板',
    icon: Rocket,
    goals: ['找钱融资', '找合伙人', '招人才', '找客户/获客', '发布产品', '找专业服务', '找政策/园区落地'],
  },
  { name: '投资人 / FA', icon: ChartNoAxesCombined, goals: ['看优质项目', '看创业团队', '看行业动态', '找FA/募资合作'] },
  { name: '企业高管', icon: BriefcaseBusiness, goals: ['找项目加入/创业', '招人才', '拓展商务合作', '发布产品', '看行业动态'] },
  {
    name: '专业服务商',
    icon: Handshake,
    goals: ['找客户/获客', '发布产品', '发布服务', '投标/接单', '参展获客', '招生/培训合作', '招人才'],
  },
  { name: '找机会/求职', icon: UserRoundSearch, goals: ['找工作', '找合伙人', '学习提升', '找加盟创业机会'] },
  { name: '政府/园区/会展', icon: Landmark, goals: ['招商引资', '招展招商', '发布招标采购', '对外宣传'] },
]
