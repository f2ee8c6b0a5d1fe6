import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

const extensions = ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.json']

export default defineConfig({
  resolve: { alias: { '~': fileURLToPath(new URL('./src', import.meta.url)) }, extensions, mainFields: ['module', 'main'] },
  ssr: { resolve: { mainFields: ['module', 'main'] } },
  define: { __DEV__: 'false', __BUILD_VARIANT__: '"debug"' },
  test: {
    env: { TZ: 'UTC' },
    // the app logs a lot; only a failing test shows what it logged
    silent: 'passed-only',
    testTimeout: 30_000,
    hookTimeout: 60_000,
    setupFiles: ['test/setup.ts'],
    include: ['src/**/*.test.{ts,tsx}', 'server/**/*.test.ts', 'test/**/*.test.ts'],
    // the browser's form of the toolkit is written for a bundler
    server: { deps: { inline: [/react-native/, /@react-navigation/] } },
  },
})
