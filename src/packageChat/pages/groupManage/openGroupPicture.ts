import { updateGroupInfo, type Group } from '@/api/im'
import { uploadStorageFile } from '@/api/storage'
import { resolveAssetUrl } from '@/core/assets'
import { runAction } from '@/core/runAction'
import { translateText } from '@/i18n'
import { imService } from '@/im/service'
import { chooseAction } from '@/platform/feedback'
import { pickFiles, showImages } from '@/platform/files'

const ACTIONS = ['查看大图', '更换头像']

/** Shows the picture of a group, or lets those who run the group choose another one. Answers whether it has changed. */
export async function openGroupPicture({ id, avatar }: Group, canChange: boolean): Promise<boolean> {
  const action = canChange ? await chooseAction(ACTIONS.map(text => translateText(text))) : 0
  if (action === 0) void showImages([avatar])
  if (action !== 1) return false
  const files = await pickFiles({ kinds: ['image'], compressed: true })
  if (files === 'cancelled') return false
  const change = async () => {
    const faceUrl = resolveAssetUrl((await uploadStorageFile(files[0]!)).url)
    await updateGroupInfo(id, { faceUrl })
    imService.tim?.updateGroupProfile({ groupID: id, avatar: faceUrl }).catch(() => undefined)
  }
  return runAction(change, { during: '上传中...', done: '头像已更新', failed: '更新失败' })
}
