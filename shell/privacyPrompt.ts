/**
 * What an Android phone asks at the first start, by its language. The shell loads the app after the yes alone: until then nothing
 * is registered, read or sent. `links` says where the names in the text lead.
 */
export function privacyPrompt(webOrigin: string) {
  const agreement = (title: string) =>
    `${webOrigin}/#/packageSettings/pages/agreement/richtext?title=${encodeURIComponent(title)}`
  const [terms, privacy] = [agreement('用户协议'), agreement('隐私协议')]
  return {
    default: {
      title: '用户协议和隐私协议',
      text: '使用前请阅读《用户协议》和《隐私协议》。您同意后，我们才会读取设备信息，用于登录安全、消息推送和改进服务。相机、麦克风和相册在您用到时另行询问。',
      links: { '《用户协议》': terms, '《隐私协议》': privacy },
      accept: '同意',
      refuse: '不同意并退出',
    },
    en: {
      title: 'User Agreement and Privacy Policy',
      text: "Please read the User Agreement and the Privacy Policy first. Only once you agree do we read this phone's details, to keep your sign-in safe, send you notifications and improve the app. We ask for the camera, microphone and photos when you use them.",
      links: { 'User Agreement': terms, 'Privacy Policy': privacy },
      accept: 'Agree',
      refuse: 'Disagree and exit',
    },
    'zh-TW': {
      title: '用戶協議和隱私協議',
      text: '使用前請閱讀《用戶協議》和《隱私協議》。您同意後，我們才會讀取設備資訊，用於登入安全、訊息推送和改進服務。相機、麥克風和相簿在您用到時另行詢問。',
      links: { '《用戶協議》': terms, '《隱私協議》': privacy },
      accept: '同意',
      refuse: '不同意並退出',
    },
  }
}
