import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** The server's own tests, with the hosted stack in place of the server. */
export default defineConfig({
  root: at('..'),
  resolve: {
    alias: [
      { find: /^~/, replacement: at('../src') },
      // what `server/testing/kit.ts`, `test/openBrowser.ts` and `src/platform/firebase/testKit.ts` start
      { find: /^(\.\.\/(index|server)|(\.\.\/){3}server\/index)$/, replacement: at('testing/standIn.ts') },
    ],
  },
  define: { __DEV__: 'false', __BUILD_VARIANT__: '"debug"' },
  test: {
    setupFiles: ['test/setup.ts'],
    include: [
      'hosted/**/*.test.ts',
      'src/model/familyModel/photoStorage/photoStorage.test.ts',
      'server/{family,queue,rules}.test.ts',
    ],
    env: {
      TZ: 'UTC',
      GCLOUD_PROJECT: 'kuvi',
      FIREBASE_CONFIG: '{"projectId":"kuvi"}',
      // the stand-in has checked the token, which is of its own kind
      FIREBASE_DEBUG_MODE: 'true',
      FIREBASE_DEBUG_FEATURES: '{"skipTokenVerification":true}',
    },
    // not built yet: push messages. Others can't read the record in which the server hides push tokens, and after a backup was put
    // back, phones don't return what they know.
    testNamePattern: /^(?!.*(push messages|neither push tokens|went back to an older copy))/,
    silent: 'passed-only',
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
})
