import {
  BriefcaseBusiness,
  Building2,
  CircleDollarSign,
  Clapperboard,
  Gavel,
  GraduationCap,
  Handshake,
  Landmark,
  Newspaper,
  Package,
  Tickets,
} from 'lucide-static'

export interface CareerItemKind {
  /** In Simplified Chinese; translated where it is shown. */
  label: string
  /** Its place among the channels of the home tab, behind the one that shows them all. */
  channel: number
  /** Other names under which people and the AI know the kind. */
  aliases: readonly string[]
  /** The heading below which the kind stands in publishing menus. */
  group: '内容发布' | '供需服务' | '招商引资' | '融资合作'
  icon: string
  /** Its names on the wire: for publishing, in paths, and in lists and channels. */
  pageType: string
  segment: string
  itemType: string
  /** Its pages below `packagePublish/publish/` and `packageDetails/details/`. */
  form: string
  detail: string
}

/** Every kind of business item, in the order of the publishing menus. */
export const CAREER_ITEM_KINDS = [
  {
    label: '行业资讯',
    channel: 6,
    aliases: ['资讯图文'],
    group: '内容发布',
    icon: Newspaper,
    pageType: 'CONSULT_IMAGETEXT',
    segment: 'consult-imagetexts',
    itemType: 'consult_imagetext',
    form: 'information',
    detail: 'consultImageTextDetail',
  },
  {
    label: '短视频',
    channel: 7,
    aliases: ['资讯视频'],
    group: '内容发布',
    icon: Clapperboard,
    pageType: 'CONSULT_VIDEO',
    segment: 'consult-videos',
    itemType: 'consult_video',
    form: 'videoNews',
    detail: 'consultVideoDetail',
  },
  {
    label: '产品交易',
    channel: 5,
    aliases: ['供产品'],
    group: '供需服务',
    icon: Package,
    pageType: 'SUPPLY_CHAIN',
    segment: 'supply-chains',
    itemType: 'supply_chain',
    form: 'supply',
    detail: 'supplyDetail',
  },
  {
    label: '服务交易',
    channel: 8,
    aliases: ['提供服务', '供服务'],
    group: '供需服务',
    icon: BriefcaseBusiness,
    pageType: 'PROVIDE_SERVICE',
    segment: 'provide-services',
    itemType: 'provide_services',
    form: 'service',
    detail: 'serviceDetail',
  },
  {
    label: '培训招生',
    channel: 10,
    aliases: ['培训学生招商'],
    group: '供需服务',
    icon: GraduationCap,
    pageType: 'TRAINING_ENROLLMENT',
    segment: 'training-enrollments',
    itemType: 'training_enrollment',
    form: 'studentRecruitment',
    detail: 'trainingDetail',
  },
  {
    label: '企业招商',
    channel: 9,
    aliases: [],
    group: '招商引资',
    icon: Building2,
    pageType: 'BUSINESS_INVESTMENT',
    segment: 'business-investments',
    itemType: 'business_investment',
    form: 'corporateInvestment',
    detail: 'businessInvestmentDetail',
  },
  {
    label: '政府招商',
    channel: 2,
    aliases: ['政府招商融资'],
    group: '招商引资',
    icon: Landmark,
    pageType: 'GOV_COURTSHIP_FINANCING',
    segment: 'government-courtship-financings',
    itemType: 'government_courtship_financing',
    form: 'investment',
    detail: 'governmentDetail',
  },
  {
    label: '会展招商',
    channel: 11,
    aliases: ['会议展览招商'],
    group: '招商引资',
    icon: Tickets,
    pageType: 'MEETING_COURTSHIP',
    segment: 'meeting-courtships',
    itemType: 'meeting_courtship',
    form: 'meetingCourtship',
    detail: 'meetingCourtshipDetail',
  },
  {
    label: '招标采购',
    channel: 3,
    aliases: [],
    group: '招商引资',
    icon: Gavel,
    pageType: 'BIDDING_PROCUREMENT',
    segment: 'bidding-procurements',
    itemType: 'bidding_procurement',
    form: 'tendering',
    detail: 'biddingDetail',
  },
  {
    label: '投融资',
    channel: 1,
    aliases: ['事业融资', '融资'],
    group: '融资合作',
    icon: CircleDollarSign,
    pageType: 'FINANCING',
    segment: 'financings',
    itemType: 'career_financing',
    form: 'financing',
    detail: 'financingDetail',
  },
  {
    label: '找合伙',
    channel: 4,
    aliases: [],
    group: '融资合作',
    icon: Handshake,
    pageType: 'FIND_PARTNER',
    segment: 'find-partners',
    itemType: 'find_partner',
    form: 'partnership',
    detail: 'partnershipDetail',
  },
] as const satisfies readonly CareerItemKind[]

/** The kinds below their headings. */
export const ITEM_GROUPS: readonly { title: string; kinds: readonly CareerItemKind[] }[] = [
  ...new Set(CAREER_ITEM_KINDS.map(({ group }) => group)),
].map(title => ({ title, kinds: CAREER_ITEM_KINDS.filter(({ group }) => group === title) }))

export type ItemType = (typeof CAREER_ITEM_KINDS)[number]['itemType']

const kindWith =
  (field: 'itemType' | 'form' | 'detail') =>
  (value: unknown): CareerItemKind | undefined =>
    CAREER_ITEM_KINDS.find(kind => kind[field] === value)

export const kindOfItemType = kindWith('itemType')
export const kindOfForm = kindWith('form')
export const kindOfDetail = kindWith('detail')

/** The kind that people, the AI or the server call so. */
export const kindNamed = (name: string): CareerItemKind | undefined =>
  CAREER_ITEM_KINDS.find(({ label, aliases, pageType }: CareerItemKind) => [label, ...aliases, pageType].includes(name))

/** The state of a business item; a draft is the only one that the app itself writes when it saves. */
export const CAREER_ITEM_STATUS = { published: 0, offShelf: 1, draft: 2, underReview: 3, rejected: 4 } as const
