import type { Plugin } from 'vite'

/**
 * Has the page fetch what its script is going to import: the module of that path and everything it needs. They then come while the script
 * still reads what the phone keeps, not after.
 */
export function preload(module: string): Plugin {
  return {
    name: 'preload',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((output) => output.type === 'chunk')
        const files = new Set<string>()
        const add = (fileName: string) => {
          if (files.has(fileName)) return
          files.add(fileName)
          for (const needed of chunks.find((chunk) => chunk.fileName === fileName)?.imports ?? []) add(needed)
        }
        for (const chunk of chunks) if (chunk.moduleIds.includes(module)) add(chunk.fileName)
        return [...files].map((file) => ({
          tag: 'link',
          attrs: { rel: 'modulepreload', crossorigin: true, href: `/${file}` },
        }))
      },
    },
  }
}
