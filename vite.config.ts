import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vitest/config'
import { isOfMainPage } from './build/mainPage.ts'
import { traditionalTexts } from './build/traditionalTexts.ts'
import { sandbox } from './build/sandbox.ts'
import { scriptText } from './build/scriptText.ts'
import { splashFirst } from './build/splashFirst.ts'
import { startTexts } from './build/startTexts.ts'
import { BUILD_TARGET } from './build/webViews.ts'
import { withoutIconFont } from './build/withoutIconFont.ts'

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  plugins: [
    vue(),
    // The style sheets bring Vant's styles, in their own layer.
    components({ dirs: [], dts: false, resolvers: [VantResolver({ importStyle: false })] }),
    tailwindcss(),
    traditionalTexts(),
    startTexts(),
    sandbox(),
    scriptText(),
    splashFirst(),
  ],
  // Every component is written with `setup`.
  define: { __VUE_OPTIONS_API__: 'false' },
  css: { postcss: withoutIconFont },
  // Where the resolver takes widgets from; found only then, it would make the development server reload the first page.
  optimizeDeps: { include: ['vant/es'] },
  build: {
    target: BUILD_TARGET,
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            // The first pages come in one file: on a bad line every file costs its own wait. What many others are made of comes
            // in three, so that the AI's main page, where users enter, brings nothing that it doesn't need. The rest comes when
            // it is first used.
            { name: 'start', tags: ['$initial'] },
            { name: 'widgets', test: /node_modules\/(?:vant|@vant|lucide-static)\/|src\/components\//, minShareCount: 3 },
            {
              name: (module, context) => (isOfMainPage(module, context) ? 'common' : 'pages'),
              test: /\/src\//,
              minShareCount: 8,
            },
            { name: 'conversation', test: /longConversation\.vue/ },
          ],
        },
      },
    },
  },
  // A loaded machine takes its time over the first import of a catalogue.
  test: { environment: 'happy-dom', include: ['{src,sandbox,build,shell}/**/*.test.ts'], testTimeout: 30_000 },
})
