import { useLoad } from '@/core/useLoad'
import { ensureOwnImId } from '@/im/login'
import { imService } from '@/im/service'

/** The user's friends, for a page that loads them itself. */
export const useFriends = () =>
  useLoad(async () => {
    await ensureOwnImId()
    return imService.getFriendList()
  })
