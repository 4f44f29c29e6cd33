import {
  BookOpenText,
  ChartColumn,
  Clapperboard,
  FileText,
  Film,
  Image,
  PanelsTopLeft,
  PenTool,
  Presentation,
  ShieldCheck,
  Signpost,
  Sparkles,
} from 'lucide-static'
import type { ConversationType } from '@/realtime/agentVocabulary'

/** How an order for gold beans describes itself when the server sends no words. */
interface BeanService {
  /** What the server's orders carry as their type. */
  bizType?: string
  /** What kind of work it is, and what one piece is counted as. */
  work: string
  unit: string
  name: string
  description: string
  /** What the user can look at before paying: files in the folder of samples. */
  samples?: readonly string[]
}

/** Something that the AI makes: on a page of its own, in the background, or for gold beans. */
export interface GenerationKind {
  icon: string
  /** The agent that makes it, as its page is told, and the type of the conversations with it in the history. */
  agent?: ConversationType
  selectedType?: number
  name?: string
  /** What the agent says before the first question. */
  welcome?: string
  /** What its tasks carry as their type. */
  task?: string
  /** The server's name for this kind of result; left out for reports. */
  notice?: string
  /** What the user can ask for with a tap. The agent is told the label as it stands here. */
  requests?: readonly { label: string; icon: string }[]
  service?: BeanService
}

const OTHER = { icon: Sparkles, service: { work: 'AI服务', unit: '服务次数', name: 'AI服务方案', description: '优质AI生成内容' } }

export const GENERATION_KINDS: readonly GenerationKind[] = [
  {
    icon: Image,
    agent: 'aiAgentImage',
    selectedType: 71,
    name: '图片',
    welcome: '我是图片生成智能体哦~ 你可以告诉我「生成图片」「制作配图」等需求，我来为您处理！',
    task: '1',
    notice: 'image',
    requests: [{ label: '广告落地页', icon: PanelsTopLeft }],
    service: {
      bizType: '3',
      work: 'AI生图',
      unit: '张',
      name: 'Logo设计方案',
      description: '科技感简约风格 · 3套方案',
      samples: ['png1.png', 'png2.png'],
    },
  },
  {
    icon: Presentation,
    agent: 'aiAgentPpt',
    selectedType: 70,
    name: '演示文稿',
    welcome: '我是PPT演示文稿生成智能体哦~ 你可以告诉我「生成PPT」「制作演示文稿」等需求，我来为您处理！',
    task: '0',
    notice: 'ppt',
    requests: [{ label: '专业PPT', icon: Presentation }],
    service: {
      bizType: '9',
      work: 'AI PPT',
      unit: '份',
      name: 'AI PPT',
      description: '智能排版 · 一键生成',
      samples: ['ppt.pdf'],
    },
  },
  {
    icon: FileText,
    agent: 'aiAgentDocument',
    selectedType: 73,
    name: '文档',
    welcome: '我是文档生成智能体哦~ 你可以告诉我「生成文档」「制作Word文件」等需求，我来为您处理！',
    task: '3',
    requests: [
      { label: '可视化报告', icon: ChartColumn },
      { label: '商业计划书', icon: BookOpenText },
    ],
    service: {
      bizType: '8',
      work: 'AI文档',
      unit: '份',
      name: 'AI文档',
      description: '结构化内容 · 可直接使用',
      samples: ['wendang.pdf'],
    },
  },
  {
    icon: Film,
    agent: 'aiAgentVideo',
    selectedType: 72,
    name: '视频',
    welcome: '我是视频生成智能体哦~ 你可以告诉我「生成视频」「制作视频」等需求，我来为您处理！',
    task: '2',
    notice: 'video',
    requests: [{ label: '生成宣传片', icon: Clapperboard }],
    service: { bizType: '5', work: 'AI生视频', unit: '视频次数', name: '产品介绍视频', description: '时尚风格 · 含配音剪辑' },
  },
  {
    icon: ChartColumn,
    agent: 'aiAgentReport',
    selectedType: 74,
    name: '报告',
    welcome: '我是报告生成智能体哦~ 你可以告诉我「生成报告」「制作Word报告文件」等需求，我来为您处理！',
    task: '4',
  },
  {
    icon: PenTool,
    agent: 'aiAgentProductDesign',
    selectedType: 75,
    name: '产品设计',
    welcome: '我是产品设计生成智能体哦~ 你可以告诉我「生成产品设计」「制作产品设计Word文件」等需求，我来为您处理！',
    task: '5',
  },
  {
    icon: FileText,
    service: {
      bizType: '7',
      work: 'PDF生成',
      unit: '份',
      name: 'PDF文档',
      description: '智能排版 · 一键导出',
      samples: ['wendang.pdf'],
    },
  },
  { icon: ShieldCheck, task: '47' },
  {
    icon: Signpost,
    service: {
      bizType: '10',
      work: '决策分析',
      unit: '份',
      name: '决策分析报告',
      description: '含方案对比 · 风险评估 · 行动计划',
    },
  },
]

export const QUICK_REQUESTS = GENERATION_KINDS.flatMap(({ requests = [] }) => requests)

export const kindOfAgent = (type?: string): GenerationKind | undefined =>
  GENERATION_KINDS.find(({ agent }) => agent && agent === type)

/** What is made in the conversations of this type. */
export const kindOfTalk = (selectedType?: number): GenerationKind | undefined =>
  GENERATION_KINDS.find(kind => selectedType && kind.selectedType === selectedType)

export const kindOfTask = (type: unknown): GenerationKind => GENERATION_KINDS.find(({ task }) => task === String(type)) ?? OTHER

/** The kinds of decisions have types of their own. */
export const isDecision = (bizType: string): boolean => /^1\d$/.test(bizType)

export function kindOfOrder(bizType: string): GenerationKind & { service: BeanService } {
  const listed = isDecision(bizType) ? '10' : bizType
  const { icon, service } = GENERATION_KINDS.find(kind => kind.service?.bizType === listed) ?? OTHER
  return { icon, service: service ?? OTHER.service }
}
