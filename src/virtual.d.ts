declare module 'virtual:traditional-texts' {
  const texts: Readonly<Record<string, string>>
  export default texts
}
