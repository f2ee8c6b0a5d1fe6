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
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          include: ['src/**/*.test.{ts,tsx}', '{server,scripts}/**/*.test.ts'],
          exclude: inBrowser,
          testTimeout: 60_000,
          hookTimeout: 60_000,
          sequence: { groupOrder: 0 },
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: inBrowser,
          globalSetup: 'test/build.mjs',
          env: { TZ: zoneAt(12) },
          // each of them keeps a server, a browser and a few pages busy: on all cores they take longer, since waiting pages go on drawing
          maxWorkers: '50%',
          testTimeout: 180_000,
          hookTimeout: 180_000,
          expect: { poll: { timeout: 60_000 } },
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
