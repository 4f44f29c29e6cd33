import { translateText } from '@/i18n'

interface Prompt {
  /** Stands in the empty field of the organisation. */
  organization: string
  /** Which kind of proof is asked for, and what would do. */
  kind: string
  samples: string
}

const ROLES = new Map<string, Prompt>([
  [
    '企业法人、股东、实控人、高管、员工',
    { organization: '请输入所在企业名称', kind: '任职证明', samples: '企业开具的在职证明、岗位聘任文件' },
  ],
  ['公务员、事业单位人员', { organization: '请输入所在单位名称', kind: '任职证明', samples: '单位开具的在职证明、岗位任职文件' }],
  ['其他', { organization: '请输入所在单位/所属机构名称', kind: '身份证明', samples: '相关机构开具的身份说明、从业相关凭证' }],
])

const office = (samples: string) => ({ kind: '任职证明', samples })
const rank = { kind: '职称证明', samples: '职称证书、单位职称聘任文件' }

/** What some titles are proved by. */
const TITLES = new Map<string, Partial<Prompt>>([
  ['董事长', office('董事长任命书、企业任职文件')],
  ['董事', office('董事任职文件、股东会决议')],
  ['监事', office('监事任职文件、监事会决议')],
  ['总经理（CEO）', office('总经理任命书、企业聘任文件')],
  ['副总经理（CTO、CFO、COO）', office('副总经理岗位任命书、企业聘任文件')],
  ['总监（副总监）', office('总监岗位任命书、企业聘任文件')],
  ['部门主管', office('主管岗位任命书、企业聘任文件')],
  ['助理（专员）', office('专员/助理岗位聘任书、企业入职证明')],
  ['员工（实习生）', office('劳动合同、实习协议、企业入职证明')],
  ['正高级', rank],
  ['副高级', rank],
  ['中级', rank],
  ['初级', rank],
  ['学生', { organization: '请输入要绑定的学校名称', kind: '学生证明', samples: '学生证、学籍证明、在校证明' }],
  [
    '自由职业者',
    { organization: '请输入所在行业/领域名称', kind: '从业证明', samples: '行业资质证书、项目合作证明、从业相关凭证' },
  ],
])

/** What to ask of somebody for the proof of their identity: where they are, and by which papers. */
export function proofPrompts(title: string, roleName = ''): { organization: string; proof: string } {
  const { organization = '请输入要绑定的机构名称', kind, samples } = { ...ROLES.get(roleName), ...TITLES.get(title) }
  const proof =
    kind && samples
      ? translateText('请上传有效的{kind}，例如{samples}等有效证明材料', {
          kind: translateText(kind),
          samples: translateText(samples),
        })
      : '请上传公司提供的有效证明，例如聘书、任命书等有效证明材料'
  return { organization, proof }
}
