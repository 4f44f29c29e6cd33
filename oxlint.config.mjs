/** The folders of src/ in the order in which they may use each other: each one only those before it. */
const layers = ['platform', 'i18n', 'core', 'api', 'realtime', 'im', 'components', 'features']

const covering = {
  group: ['@/platform/feedback'],
  importNames: ['showOverlay'],
  message: 'Pages are covered by the ways to wait in core/waiting.ts alone.',
}
const loadedOnce = {
  group: ['vue'],
  importNames: ['defineAsyncComponent'],
  message: 'It gives up when the line drops a file. `later` asks again.',
}
const restrict = (files, group, message, others = [covering, loadedOnce]) => ({
  files,
  rules: { 'no-restricted-imports': ['error', { patterns: [{ group, message }, ...others] }] },
})

const pagePackages = ['pages', 'package*']

const foldersAfter = layer => [...layers.slice(layers.indexOf(layer) + 1), ...pagePackages, 'app'].map(later => `@/${later}/**`)
const orderOf = layer =>
  `${layer}/ may only use the folders that come before it: ${layers.slice(0, layers.indexOf(layer)).join(', ') || 'none'}.`

export default {
  plugins: ['typescript', 'unicorn', 'oxc', 'import', 'promise', 'vue', 'node'],
  categories: { correctness: 'error' },
  ignorePatterns: ['dist', 'public'],
  rules: {
    eqeqeq: ['error', 'smart'],
    'no-console': 'error',
    'typescript/no-explicit-any': 'error',
    'typescript/no-non-null-assertion': 'off',
    'import/no-cycle': ['error', { ignoreTypes: true }],
    // A comment that touches the imports reads as theirs.
    'import/newline-after-import': ['error', { considerComments: true }],
  },
  overrides: [
    { files: ['scripts/**', 'sandbox/**', 'bench/**'], rules: { 'no-console': 'off' } },
    {
      files: ['src/**'],
      rules: {
        // In WebKit a page then runs before what it imports, and stays blank.
        'node/no-top-level-await': 'error',
        'no-restricted-globals': [
          'error',
          ...[
            'window',
            'document',
            'navigator',
            'location',
            'history',
            'localStorage',
            'sessionStorage',
            'indexedDB',
            'XMLHttpRequest',
            'fetch',
            'WebSocket',
          ].map(name => ({
            name,
            message: 'Only src/platform touches the browser.',
          })),
        ],
      },
    },
    { files: ['src/platform/**', 'src/preview/**', 'src/**/*.test.ts'], rules: { 'no-restricted-globals': 'off' } },
    { files: ['src/**/*.test.ts'], rules: { 'node/no-top-level-await': 'off' } },
    // The rule takes a file that is imported as text for a module.
    { files: ['src/preview/**', 'src/platform/recorder/**'], rules: { 'import/default': 'off' } },
    restrict(['src/preview/**'], ['@/**'], 'These programs run alone in a frame, without the app.'),
    ...layers.map(layer => restrict([`src/${layer}/**`], foldersAfter(layer), orderOf(layer))),
    // Each holds what the others are to use in place of these.
    restrict(['src/core/waiting{,.test}.ts'], foldersAfter('core'), orderOf('core'), [loadedOnce]),
    restrict(['src/components/later.ts'], foldersAfter('components'), orderOf('components'), [covering]),
    restrict(
      pagePackages.map(name => `src/${name}/**`),
      [...pagePackages, 'app'].map(name => `@/${name}/**`),
      'A page uses features and components, never another page; its own parts come by a relative path.',
    ),
  ],
}
