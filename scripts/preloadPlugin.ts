import type { Plugin } from 'vite'

/**
 * Has the page fetch what its script is going to import: the modules of these paths and everything they need. They then come while the
 * script still reads what the phone keeps, not after. Those under `kept` are only named, for the script to fetch on a phone that has them.
 */
export function preload(modules: { always: string[]; kept: string[] }): Plugin {
  return {
    name: 'preload',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((output) => output.type === 'chunk')
        const files = new Map<string, string>()
        const add = (fileName: string, rel: string) => {
          if (files.has(fileName)) return
          files.set(fileName, rel)
          for (const needed of chunks.find((chunk) => chunk.fileName === fileName)?.imports ?? []) add(needed, rel)
        }
        // a module that shares its file with others is imported through a small one of its own
        const addAll = (paths: string[], rel: string) => {
          for (const { facadeModuleId, fileName, moduleIds } of chunks)
            if (paths.some((path) => path === facadeModuleId || moduleIds.includes(path))) add(fileName, rel)
        }
        addAll(modules.always, 'modulepreload')
        addAll(modules.kept, 'kept')
        return [...files].map(([file, rel]) => ({ tag: 'link', attrs: { rel, crossorigin: true, href: `/${file}` } }))
      },
    },
  }
}
