import { readdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { build, type Plugin, type Rolldown } from 'vite'
import { CREDITS_FILE, type OpenSourceCredit } from '../src/account/legal/OpenSourceCredit.ts'

const root = join(import.meta.dirname, '..')

/** By what the names of their files in `scripts/icons/sources` begin with, the longer first. */
const iconSets = [
  { prefix: 'iconpark', name: 'IconPark', url: 'https://github.com/bytedance/IconPark' },
  { prefix: 'lucide-lab', name: 'Lucide Lab', url: 'https://github.com/lucide-icons/lucide-lab' },
  { prefix: 'lucide', name: 'Lucide', url: 'https://lucide.dev' },
  { prefix: 'tabler', name: 'Tabler Icons', url: 'https://tabler.io/icons' },
]

/** Packages that name their licence and its holder but ship no text, each with one that ships that very text. */
const sameLicenseAs = new Map([['@react-native/normalize-colors', 'react']])

/**
 * Lists the packages, fonts and icon sets of which something is left in the built app, each with its own licence text. One
 * without such a text fails the build. Workers are built apart, and before the app is done.
 */
export function credits(): { app: Plugin; worker: Plugin } {
  const folders = new Set<string>()
  const collect = (_: unknown, bundle: Rolldown.OutputBundle) => {
    for (const file of Object.values(bundle).flatMap(sourcesOf)) {
      const folder = /^\0?(.*node_modules\/(@[^/]+\/)?[^/.][^/]*)\//.exec(file)?.[1]
      if (folder) folders.add(resolve(viteRoot, folder))
    }
  }
  let viteRoot = root
  return {
    worker: { name: 'credits-of-workers', generateBundle: collect },
    app: {
      name: 'credits',
      configResolved(config) {
        viteRoot = config.root
      },
      generateBundle(options, bundle) {
        collect(options, bundle)
        const source = JSON.stringify(grouped([...[...folders].sort().map(ofPackage), ...ofIcons()]))
        this.emitFile({ type: 'asset', fileName: CREDITS_FILE, source })
      },
      configureServer(server) {
        // only a build knows what goes in
        server.middlewares.use(`/${CREDITS_FILE}`, (_, response, fail) =>
          build({ logLevel: 'warn', build: { write: false } }).then((built) => {
            const file = 'output' in built && built.output.find(({ fileName }) => fileName === CREDITS_FILE)
            response.end(file && file.type === 'asset' ? file.source : '')
          }, fail),
        )
      },
    },
  }
}

const sourcesOf = (output: Rolldown.OutputAsset | Rolldown.OutputChunk): string[] =>
  output.type === 'asset'
    ? output.originalFileNames
    : Object.entries(output.modules).flatMap(([id, { renderedLength }]) => (renderedLength ? [id] : []))

interface Manifest {
  name: string
  homepage?: string
}

function ofPackage(folder: string): OpenSourceCredit {
  const { homepage, name } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as Manifest
  const twin = sameLicenseAs.get(name)
  const from = twin ? join(root, 'node_modules', twin) : folder
  const files = readdirSync(from).filter((file) => /^(licen[cs]e|copying|notice)\b/i.test(file))
  if (!files.length) throw new Error(`${name} goes into the app, but comes without a licence text`)
  const url = homepage?.startsWith('http') ? homepage : `https://www.npmjs.com/package/${name}`
  return { license: files.map((file) => readText(join(from, file))).join('\n\n'), softwarez: [{ name, url }] }
}

function ofIcons(): OpenSourceCredit[] {
  const sources = readdirSync(join(root, 'scripts/icons/sources')).filter((file) => !file.startsWith('own-'))
  const sets = sources.map((file) => {
    const set = iconSets.find(({ prefix }) => file.startsWith(`${prefix}-`))
    if (!set) throw new Error(`${file} is of an icon set that has no credit`)
    return set
  })
  return [...new Set(sets)].map(({ name, prefix, url }) => ({
    license: readText(join(root, `scripts/icons/LICENSE-${prefix}`)),
    softwarez: [{ name, url }],
  }))
}

/** The same text, with the same holder, is shown once. */
function grouped(creditz: OpenSourceCredit[]): OpenSourceCredit[] {
  const byLicense = new Map<string, OpenSourceCredit['softwarez']>()
  for (const { license, softwarez } of creditz) {
    const known = byLicense.get(license) ?? []
    byLicense.set(license, [...known, ...softwarez.filter(({ name }) => !known.some((other) => other.name === name))])
  }
  return [...byLicense].map(([license, softwarez]) => ({ license, softwarez }))
}

const readText = (file: string) => readFileSync(file, 'utf8').replaceAll('\r\n', '\n').trim()
