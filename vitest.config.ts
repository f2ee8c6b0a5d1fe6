import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import { slowest } from './test/slowest.ts'
import { zoneAt } from './test/zoneAt.ts'

const extensions = ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.json']
const inBrowser = ['src/**/*.browser.test.ts', 'test/**/*.test.ts']

export default defineConfig({
  resolve: {
    alias: { '~': fileURLToPath(new URL('./src', import.meta.url)) },
    extensions,
    mainFields: ['module', 'main'],
  },
  ssr: { resolve: { mainFields: ['module', 'main'] } },
  define: { __DEV__: 'false', __BUILD_VARIANT__: '"debug"' },
  test: {
    env: { TZ: 'UTC' },
    // the app logs a lot; only a failing test shows what it logged
    silent: 'passed-only',
    reporters: ['default', slowest],
    setupFiles: ['test/setup.ts'],
    // the browser's form of the toolkit is written for a bundler
    server: { deps: { inline: [/react-native/, /@react-navigation/] } },
    // Both share one set of workers. Those in the browser begin, by their name: they mostly wait, and the others fill the end.
    // A number of workers that is set in here would win over `--maxWorkers`.
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          include: ['src/**/*.test.{ts,tsx}', '{server,scripts}/**/*.test.ts'],
          exclude: inBrowser,
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: inBrowser,
          globalSetup: 'test/build.mjs',
          env: { TZ: zoneAt(12) },
          testTimeout: 180_000,
          hookTimeout: 180_000,
          expect: { poll: { timeout: 60_000 } },
        },
      },
    ],
  },
})
