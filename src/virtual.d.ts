declare module 'virtual:traditional-texts' {
  const texts: Readonly<Record<string, string>>
  export default texts
}

declare module 'virtual:start-texts/*' {
  const texts: Readonly<Record<string, string>>
  export default texts
}

declare module '*?script' {
  const code: string
  export default code
}

/** Node finds files, not folders; Vant describes the folder. */
declare module 'vant/es/locale/index.mjs' {
  export { default } from 'vant/es/locale'
}
