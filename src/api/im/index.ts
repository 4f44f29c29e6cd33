/** Everything that the server keeps for chats between people: `import * as imApi from '@/api/im'`. */
export * from './chats'
export * from './friends'
export * from './groups'
export * from './messageCentre'
export * from './records'
