import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/** The server's own tests, with the hosted stack in place of the server. */
export default defineConfig({
  root: at('..'),
  resolve: {
    alias: [
      { find: /^~/, replacement: at('../src') },
      // what `server/testing/kit.ts`, `src/platform/firebase/testKit.ts` and `test/openBrowser.ts` start
      { find: /^(\.\.\/)+(index|server|server\/index)$/, replacement: at('testing/standIn.ts') },
    ],
  },
  define: { __DEV__: 'false', __BUILD_VARIANT__: '"debug"' },
  test: {
    globalSetup: 'test/build.mjs',
    setupFiles: ['test/setup.ts'],
    include: [
      'hosted/**/*.test.ts',
      'server/{family,queue,rules}.test.ts',
      'server/content/*.test.ts',
      'server/reminder/reminders.test.ts',
      'src/model/familyModel/photoStorage/photoStorage.test.ts',
      'src/platform/firebase/services.test.ts',
      'test/closedApp.test.ts',
    ],
    env: {
      TZ: 'UTC',
      GCLOUD_PROJECT: 'kuvi',
      FIREBASE_CONFIG: '{"projectId":"kuvi"}',
    },
    // There is no WebSocket for push messages. Others can't read the record in which the server hides push tokens, and after a backup
    // was put back, phones don't return what they know. The accounts service tells nobody of a new password.
    testNamePattern:
      /^(?!.*(push messages (reach members|stay|are)|a topic whose|neither push tokens|went back to an older copy|ends with a new password))/,
    silent: 'passed-only',
    testTimeout: 180_000,
    hookTimeout: 180_000,
    expect: { poll: { timeout: 60_000 } },
  },
})
