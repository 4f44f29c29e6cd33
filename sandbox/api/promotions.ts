import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { demoAccount } from '../world'

/** What users agree to: sections with their heading and text. */
const AGREEMENTS: Record<string, readonly [heading: string, text: string][]> = {
  用户协议: [
    ['账号', '您使用手机号注册账号。账号仅限本人使用，请妥善保管验证码和密码；因泄露造成的损失由您承担。'],
    ['发布内容', '您对自己发布的供应、采购、融资等信息的真实性负责。虚假、侵权或违法的内容会被删除，情节严重的账号会被停用。'],
    ['智能体', '智能体的回答由人工智能生成，仅供参考，不构成法律、财务或投资建议。作出重要决定前请自行核实。'],
    ['付费服务', '会员与金豆的价格以购买页面为准。数字商品一经使用不支持退款，法律另有规定的除外。'],
    ['协议变更', '协议变更时我们会提前七天在应用内通知。您继续使用即表示接受变更；不接受的，可以注销账号。'],
  ],
  隐私协议: [
    ['我们收集什么', '注册时收集手机号；实名认证时收集姓名和证件号码；使用智能体时保存您的对话，以便您在历史中查看。'],
    ['用来做什么', '用于提供服务、匹配商机和保障账号安全。未经您同意，我们不会把个人信息提供给第三方。'],
    ['保存多久', '信息保存到您注销账号为止。法律要求保存更久的，到期后删除或匿名处理。'],
    ['您的权利', '您可以随时在设置中查看、更正和删除个人信息，关闭系统权限，或注销账号。'],
  ],
  会员服务协议: [
    ['服务内容', '会员在有效期内享有购买页面列明的权益。权益调整时，已购买的会员在有效期内不受影响。'],
    ['续费与退款', '会员到期不自动续费。开通后七天内未使用任何权益的，可以联系客服退款。'],
  ],
  金豆购买及使用协议: [
    ['什么是金豆', '金豆是应用内的虚拟道具，用于生成内容、下载报告等服务，不能兑换现金或转让。'],
    ['使用', '金豆长期有效。生成失败时，已扣除的金豆会自动退回。'],
  ],
  实名认证服务协议: [
    ['为什么要实名', '依照法律规定，发布信息前需要核验真实身份。您提交的姓名和证件号码仅用于核验。'],
    ['您的承诺', '您承诺提交的是本人真实、有效的证件信息。冒用他人身份的，账号会被停用，并由您承担责任。'],
    ['信息保护', '证件信息加密保存。除法律要求外，不向任何人展示，其他用户只能看到您是否已认证。'],
  ],
  个人身份认证协议: [
    ['认证材料', '您需要提交能证明职务或资质的材料，例如在职证明、名片或执业证书。我们在三个工作日内完成审核。'],
    ['认证失效', '职务或资质发生变化时，请及时更新。材料不实的，认证会被撤销。'],
  ],
  企业认证服务协议: [
    ['谁可以认证', '企业的法定代表人或获得授权的员工可以提交认证。申请时需要营业执照和授权书。'],
    ['管理员', '认证通过后，申请人成为企业管理员，可以审核加入申请、维护企业资料。'],
  ],
}

const articleOf = (title: string) =>
  AGREEMENTS[title] && {
    title,
    content: AGREEMENTS[title].map(([heading, text], i) => `<h3>${i + 1}. ${heading}</h3><p>${text}</p>`).join(''),
    updateTime: '2026-01-15 10:00:00',
  }

export default {
  open: new Hono().get('/promotion/article/get', c => {
    const article = articleOf(c.req.query('title') ?? '')
    return c.json(article ? { code: 0, data: article } : refuse('内容不存在'))
  }),
  signedIn: new Hono<Env>().get('/promotion/getNewPromotion/:id', c =>
    c.json(
      ok(
        c.var.account === demoAccount
          ? {
              readStatus: 1,
              title: '新材料产业对接会',
              url: 'https://news.example.com/expo',
              picUrl: '/static/items/copper.webp',
            }
          : null,
      ),
    ),
  ),
} satisfies Family
