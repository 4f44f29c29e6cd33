import { listMyTeams } from '@/api/teams'
import { newIn } from '@/core/createOnce'

/** Finds a team that the user has founded since this was called. */
export function newTeams() {
  const findNew = newIn(async () => (await listMyTeams({ currentPage: 1, pageSize: 100 })).teams)
  return (teamName: string) => findNew(({ isOwn, name }) => isOwn && name === teamName)
}
