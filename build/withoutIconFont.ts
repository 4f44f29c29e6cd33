import type { CSSOptions } from 'vite'

/** Vant's style sheet carries a font of 25 KB for its icons; `vantIcons.css` draws the few that the app shows. */
export const withoutIconFont: Exclude<CSSOptions['postcss'], string | undefined> = {
  plugins: [
    {
      postcssPlugin: 'without-icon-font',
      AtRule: {
        'font-face': rule => {
          if (rule.toString().includes('vant-icon')) rule.remove()
        },
      },
      Rule: rule => {
        if (/^\.van-icon-[\w-]+::?before$/.test(rule.selector)) rule.remove()
      },
    },
  ],
}
