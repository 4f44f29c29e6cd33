import { Hono } from 'hono'
import { refuse, type Env } from '../server'
import { ChatError } from './members'

/** Paths on which a refusal of the chat service is an answer. */
export const chatPaths = () =>
  new Hono<Env>().onError((error, c) => {
    if (error instanceof ChatError) return c.json(refuse(error.message))
    throw error
  })
