/** Each of Vant's widgets comes from its own file: their common list would tie them all to every page that shows one. */
export const vantWidget = (tag: string) =>
  tag.startsWith('Van')
    ? `vant/es/${tag
        .slice(3)
        .replaceAll(/\B[A-Z]/g, '-$&')
        .toLowerCase()}/index.mjs`
    : undefined
