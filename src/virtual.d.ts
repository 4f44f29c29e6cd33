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
