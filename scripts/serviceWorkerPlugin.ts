import { createHash } from 'node:crypto'
import { build, type InlineConfig, type Plugin } from 'vite'

/**
 * Builds the service worker after the app and gives it the list of the app's files, which it keeps for a start without network.
 * In development it keeps none, and only answers the addresses of photos.
 */
export function serviceWorker({ entry }: { entry: string }): Plugin {
  let outDir = 'dist'
  let files: { url: string; revision: string | null }[] = []
  const worker = (keep: typeof files, output: InlineConfig['build']): InlineConfig => ({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    resolve: { alias: { '~': new URL('../src', import.meta.url).pathname } },
    define: { 'self.__WB_MANIFEST': JSON.stringify(keep) },
    build: {
      ...output,
      emptyOutDir: false,
      lib: { entry, formats: ['es'], fileName: () => 'sw.js' },
      rollupOptions: { output: { entryFileNames: 'sw.js' } },
    },
  })
  return {
    name: 'service-worker',
    configureServer(server) {
      server.middlewares.use('/sw.js', async (_, response) => {
        const built = await build(worker([], { write: false }))
        const output = Array.isArray(built) ? built[0]?.output[0] : undefined
        response.setHeader('Content-Type', 'text/javascript')
        response.end(output?.type === 'chunk' ? output.code : '')
      })
    },
    configResolved(config) {
      outDir = config.build.outDir
    },
    writeBundle(_, bundle) {
      files = Object.values(bundle).map((output) => {
        const content = output.type === 'chunk' ? output.code : output.source
        // names with a hash never change their content; only the others need a revision
        const hashed = /-[\w-]{8}\.\w+$/.test(output.fileName)
        return {
          url: `/${output.fileName}`,
          revision: hashed ? null : createHash('sha256').update(content).digest('hex').slice(0, 16),
        }
      })
    },
    async closeBundle() {
      if (files.length) await build(worker(files, { outDir }))
    },
  }
}
