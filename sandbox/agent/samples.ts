import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { PROPOSED_TEAMS } from '../workTeams'

const item = (id: number, name: string, picture: string) => ({
  id,
  itemType: 'supply_chain',
  name,
  thumbnailPath: `/static/items/${picture}.webp`,
})

/** One push of each type, with the words of a question that bring it. */
export const SAMPLES: { type: number; words?: RegExp; data: unknown }[] = [
  { type: AGENT_SOCKET_TYPES.CONNECT_SUCCESS, data: null },
  { type: AGENT_SOCKET_TYPES.HEARTBEAT, data: null },
  {
    type: AGENT_SOCKET_TYPES.SELECT_TEAM,
    words: /组建团队|选团队|获取团队/,
    data: PROPOSED_TEAMS,
  },
  {
    type: AGENT_SOCKET_TYPES.SHOW_TASK_INFO,
    words: /任务表|分工|^我选择/,
    data: [
      {
        businessId: 901,
        serialNumber: 1,
        content: '走访 10 家园区',
        name: '赵临川',
        startDate: '2026-03-02',
        planFinishDate: '2026-03-13',
      },
      {
        businessId: 902,
        serialNumber: 2,
        content: '整理样板项目收益表',
        name: '宋怀瑾',
        startDate: '2026-03-09',
        planFinishDate: '2026-03-20',
      },
    ],
  },
  {
    type: AGENT_SOCKET_TYPES.DIALECTICAL_REPORT,
    data: '先做两个样板项目，同时以意向书锁定五个园区；三个月后按真实收益决定第二期投入。',
  },
  {
    type: AGENT_SOCKET_TYPES.PROJECT_PROPOSAL,
    words: /立项|项目方案/,
    data: '工商业储能样板项目：三个月内在苏州完成 1 MWh 示范，形成可复制的收益模型。',
  },
  {
    type: AGENT_SOCKET_TYPES.CAREER_RECOMMEND,
    words: /商机|供应商|找货/,
    data: [item(3101, '6063 铝合金型材，按图开模', 'profiles'), item(3102, '紫铜排现货，当日发', 'copper')],
  },
  {
    type: AGENT_SOCKET_TYPES.WORKFLOW_RECOMMEND,
    words: /流程方案/,
    data: [{ process: ['需求确认', '方案设计', '样板验证', '批量交付'] }, { process: ['需求确认', '直接打样', '批量交付'] }],
  },
  { type: AGENT_SOCKET_TYPES.EDIT_TEAM, data: { teamId: '77' } },
  { type: AGENT_SOCKET_TYPES.WORKFLOW_NEXT_STEP, data: { id: 5001, status: 1, msg: '需求已确认，可以进入方案设计。' } },
  {
    type: AGENT_SOCKET_TYPES.SUPPLEMENT_QUESTIONS,
    words: /定制|方案设计/,
    data: {
      questions: [
        { question: '主要面向哪类客户？', options: ['工厂', '园区', '商业综合体', '其他'] },
        { question: '预算大约多少？', options: ['50 万以内', '50～200 万', '200 万以上'] },
      ],
    },
  },
  {
    type: AGENT_SOCKET_TYPES.TURN_QUESTIONS,
    words: /帮我规划/,
    data: { questions: [{ question: '希望多久见到效果？', options: ['一个月', '一个季度', '半年', '其他'] }] },
  },
  { type: AGENT_SOCKET_TYPES.BEAN_ORDER, words: /ppt|幻灯片|演示文稿/i, data: { bizType: 9, name: '储能项目介绍', price: 1000 } },
  { type: AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED, data: { bizType: 3, price: 200, balance: 3600 } },
  {
    type: AGENT_SOCKET_TYPES.PUSH_CONVERSATION_IMAGE,
    words: /配图/,
    data: { images: ['/static/items/profiles.webp', '/static/items/copper.webp'], keywords: ['铝型材'] },
  },
  {
    type: AGENT_SOCKET_TYPES.ANALYSIS_PLAN,
    data: { taskId: '8101', projectId: '8100', planning: ['梳理目标与约束', '收集市场数据', '比较方案', '分析完成'] },
  },
  { type: AGENT_SOCKET_TYPES.ANALYSIS_PROGRESS, data: { taskId: '8101', projectId: '8100', planing: '比较方案' } },
  {
    type: AGENT_SOCKET_TYPES.ANALYSIS_VERSIONS,
    data: {
      taskId: '8101',
      projectId: '8100',
      versions: [
        {
          version: 1,
          version_id: '8111',
          status: 2,
          result: JSON.stringify({ report: { executive_summary: '建议分两期投入：先样板，后扩张。' } }),
        },
      ],
    },
  },
  {
    type: AGENT_SOCKET_TYPES.ANALYSIS_VERSION,
    data: { taskId: '8101', projectId: '8100', version: 2, version_id: '8112', status: 0 },
  },
  {
    type: AGENT_SOCKET_TYPES.TOKEN_BASE_QUOTA_USED,
    words: /额度/,
    data: { quotaType: 'TOKEN', tokenBase: 0, tokenOther: 480_000, tokenSrc: 1_000_000, extraRemainingPercentage: 48 },
  },
  {
    type: AGENT_SOCKET_TYPES.COMPANY_SEARCH_RECOMMEND,
    data: [
      {
        enterpriseEsId: 'es-20417',
        enterpriseName: '苏州恒屹铝业有限公司',
        creditCode: '91320594MA1XHY2K7P',
        markdown: '**苏州恒屹铝业有限公司**\n\n存续 · 注册资本 2000 万元 · 近一年无失信记录',
      },
    ],
  },
  { type: AGENT_SOCKET_TYPES.MUTUAL_AID_PROMPT, words: /求助|找人帮忙/, data: null },
  { type: AGENT_SOCKET_TYPES.AI_GENERATE_IMAGE, words: /画一张|生成图片|海报/, data: ['/static/items/cups.webp'] },
  { type: AGENT_SOCKET_TYPES.AI_GENERATE_VIDEO, words: /生成视频|宣传片/, data: ['/static/loading.mp4'] },
  // The offer to make a presentation: see `GENERATION_KINDS`.
  { type: 70, words: /做成材料/, data: { demandGeneration: '储能项目介绍，12 页，面向园区招商负责人' } },
]
