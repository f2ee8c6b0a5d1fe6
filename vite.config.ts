import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { credits } from './scripts/creditsPlugin.ts'
import { preload } from './scripts/preloadPlugin.ts'
import { serviceWorker } from './scripts/serviceWorkerPlugin.ts'
import { moon, name } from './src/commons/logoPath.ts'
import { sitePath } from './src/commons/sitePath.ts'

const file = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** Puts the logo into the page, which shows it before any script runs. */
const logo = {
  name: 'logo',
  transformIndexHtml: (html: string) =>
    html.replace(
      '<!-- logo -->',
      `<svg viewBox="0 0 327 73" role="img" aria-label="Kuvi" fill="currentColor"><path fill-rule="evenodd" transform="translate(8)" d="${moon}"/><path transform="translate(8)" d="${name}"/></svg>`,
    ),
}

/**
 * What a start needs comes in few files, each with all that its modules import; the screens that follow have their own. The page's own script
 * waits for some of them, so it must stay out, or they would wait for it, too.
 */
const startFiles = [
  // they seldom change: a new version of the app doesn't fetch them again
  { name: 'libs', test: /\/node_modules\/(react|react-dom|scheduler|react-native|@react-navigation)\//, priority: 4 },
  { name: 'phone', test: /\/src\/platform\/(browser\/)?index\.ts$/, priority: 3 },
  { name: 'start', test: /\/src\/(app\/start|onboard\/welcome\/OnboardScreen)\.tsx?$/, priority: 2 },
  // for who is signed in
  {
    name: 'home',
    test: /\/src\/(model\/rootModel\/RootModel|activity\/home\/ActivityScreen|kit\/profile\/TabBadges)\.tsx?$/,
    priority: 1,
  },
]

/** Has Chromium compile these files on another thread while they arrive, not function by function on the one that draws. */
const compileAhead = ({ name }: { name: string }) =>
  startFiles.some((group) => group.name === name) ? '//# allFunctionsCalledOnLoad' : ''

const openSource = credits()

export default defineConfig(({ mode }) => ({
  plugins: [
    react(),
    logo,
    openSource.app,
    preload({
      always: ['src/app/start.ts', 'src/onboard/welcome/OnboardScreen.tsx'].map(file),
      kept: ['src/model/rootModel/RootModel.ts', 'src/activity/home/ActivityScreen.tsx'].map(file),
    }),
    serviceWorker({ entry: file('src/platform/browser/serviceWorker.ts') }),
  ],
  resolve: {
    alias: {
      '~': file('src'),
      './CardA11yWrapper.js': file('src/platform/ui/stack/CardA11yWrapper.tsx'),
      './Card.js': file('src/platform/ui/stack/Card.tsx'),
    },
    extensions: ['.web.tsx', '.web.ts', '.web.jsx', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.jsx', '.json'],
  },
  define: {
    __DEV__: JSON.stringify(mode === 'development'),
    global: 'globalThis',
    'process.env.NODE_ENV': JSON.stringify(mode === 'development' ? 'development' : 'production'),
    __BUILD_VARIANT__: JSON.stringify(process.env.BUILD_VARIANT ?? (mode === 'development' ? 'debug' : 'release')),
  },
  optimizeDeps: {
    exclude: ['@sqlite.org/sqlite-wasm'],
    rolldownOptions: { resolve: { extensions: ['.web.js', '.mjs', '.js', '.json'] } },
  },
  worker: { format: 'es', plugins: () => [openSource.worker] },
  build: {
    target: 'es2022',
    sourcemap: false,
    chunkSizeWarningLimit: 1500,
    // tests open parts of the app by themselves, without what the others do when they load
    rolldownOptions: {
      output: {
        codeSplitting: mode === 'development' || { groups: startFiles },
        postBanner: compileAhead,
        // the pages outside the app share its headings' face, and must know where that lies
        assetFileNames: ({ names }) =>
          names.includes('newsreader-latin-wght-normal.woff2')
            ? 'assets/newsreader.woff2'
            : 'assets/[name]-[hash][extname]',
      },
    },
  },
  server: { port: 5173, proxy: devProxy() },
}))

/** `npm run dev` runs the back end on PORT and sends everything that isn't an app file there. */
function devProxy() {
  const target = `http://localhost:${process.env.PORT ?? 8080}`
  const backEnd = [
    '^/(identitytoolkit|securetoken)',
    '^/\\.ws',
    '^/push',
    '^/dynamicPage',
    '^/auth/action',
    '^/v0/b/',
    ...Object.values(sitePath),
    '^/[^/]+/[^/]+/app(Dev)?$',
  ]
  return Object.fromEntries(backEnd.map((path) => [path, { target, ws: true }]))
}
