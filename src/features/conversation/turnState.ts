import type { Turn } from './types'

/** The phone waits for the answer or writes it down as it comes. What is stored of it meanwhile is no news. */
export const isFollowed = ({ state }: Turn): boolean => state === 'sending' || state === 'answering'
