import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vitest/config'
import { fetchAhead } from './build/fetchAhead.ts'
import { mainPageEarly, needOfMainPage } from './build/mainPage.ts'
import { traditionalTexts } from './build/traditionalTexts.ts'
import { readAhead } from './build/readAhead.ts'
import { sandbox } from './build/sandbox.ts'
import { scriptText } from './build/scriptText.ts'
import { splashFirst } from './build/splashFirst.ts'
import { startTexts } from './build/startTexts.ts'
import { vantWidget } from './build/vantWidget.ts'
import { BUILD_TARGET } from './build/webViews.ts'
import { withoutIconFont } from './build/withoutIconFont.ts'

/** A file for what many pages share and the AI's main page needs then. A group takes along what its modules import: the order counts. */
const shared = (name: string, need: ReturnType<typeof needOfMainPage>) => ({
  name: (module: string, graph: Parameters<typeof needOfMainPage>[1]) => (needOfMainPage(module, graph) === need ? name : null),
  test: /\/(?:src|vant|@vant|lucide-static)\//,
  minShareCount: 8,
})

export default defineConfig({
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  plugins: [
    vue(),
    components({ dirs: [], dts: false, resolvers: [vantWidget] }),
    tailwindcss(),
    traditionalTexts(),
    startTexts(),
    sandbox(),
    scriptText(),
    splashFirst(),
    mainPageEarly(),
    fetchAhead(),
    readAhead(),
  ],
  // Every component is written with `setup`.
  define: { __VUE_OPTIONS_API__: 'false' },
  css: { postcss: withoutIconFont },
  // Found only when a page first shows one, a widget would make the development server reload it.
  optimizeDeps: { include: ['vant/es/*/index.mjs'] },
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
            // What asks the user is small and comes first: the first press may need it.
            { name: 'questions', test: /QuestionLayer\.vue/ },
            shared('common', 'first'),
            shared('sheets', 'soon'),
            shared('pages', 'never'),
            { name: 'conversation', test: /longConversation\.vue/ },
          ],
        },
      },
    },
  },
  // A loaded machine takes its time over the first import of a catalogue.
  test: { environment: 'happy-dom', include: ['{src,sandbox,build,shell}/**/*.test.ts'], testTimeout: 30_000 },
})
