import avatarKnowledgeTexts from './en/avatarKnowledgeTexts.json'
import avatarTexts from './en/avatarTexts.json'
import chatDemoLoginTexts from './en/chatDemoLoginTexts.json'
import creditProfileTexts from './en/creditProfileTexts.json'
import creditVerifyPlanTexts from './en/creditVerifyPlanTexts.json'
import groupManagementTexts from './en/groupManagementTexts.json'
import membershipPlanTexts from './en/membershipPlanTexts.json'

/**
 * The texts of all pages, a file per subject. To add some, write `"text in the code": "its English"` into the file of your
 * subject, or into a new one, which is found by itself.
 */
const mainTexts = import.meta.glob<Record<string, string>>('./en/mainTexts/*.json', { eager: true, import: 'default' })

/** Where a text stands in more than one block, the later block gives the wording everywhere in the app. */
export const texts: Readonly<Record<string, string>> = Object.assign(
  {},
  ...Object.values(mainTexts),
  chatDemoLoginTexts,
  membershipPlanTexts,
  creditProfileTexts,
  avatarTexts,
  avatarKnowledgeTexts,
  groupManagementTexts,
  creditVerifyPlanTexts,
)
