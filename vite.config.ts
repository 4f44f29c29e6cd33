import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vitest/config'
import { traditionalTexts } from './build/traditionalTexts.ts'
import { sandbox } from './build/sandbox.ts'
import { scriptText } from './build/scriptText.ts'
import { BUILD_TARGET } from './build/webViews.ts'

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  plugins: [
    vue(),
    // The style sheet brings all of Vant's styles, in their own layer.
    components({ dirs: [], dts: false, resolvers: [VantResolver({ importStyle: false })] }),
    tailwindcss(),
    traditionalTexts(),
    sandbox(),
    scriptText(),
  ],
  build: {
    target: BUILD_TARGET,
    chunkSizeWarningLimit: 2000,
    // What the start needs comes in one file; everything else when it is first used.
    rolldownOptions: { output: { codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] } } },
  },
  test: { environment: 'happy-dom', include: ['{src,sandbox,build,shell}/**/*.test.ts'] },
})
