/** Simplified Chinese is the language of the code: only texts that differ from their key stand here. */
export const simplifiedTexts: Readonly<Record<string, string>> = {
  当前语言: '简体中文',
  硅基秘书: '主动式AI',
  加载中: '加载中...',
  一颗金豆: '金豆',
  年度周期: '年',
  视频次数: '次',
  服务次数: '次',
  验证码倒计时前: '',
  验证码倒计时后: 's后重新获取',
  邀请剩余时间: '剩余',
  登录协议确认提示: '为了给您提供更好的服务，我们需要您同意我们的《用户服务协议》',
}
