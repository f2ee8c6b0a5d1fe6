/** What the app's start is held against, each built into a temporary folder. */
import { execFileSync, spawnSync } from 'node:child_process'
import { mkdtempSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'

const root = fileURLToPath(new URL('..', import.meta.url))
let emptyPage: Promise<string> | undefined

/** A page of the app's libraries and nothing else. */
export function buildEmptyPage(): Promise<string> {
  emptyPage ??= buildPage(join(root, 'bench/emptyPage'), join(root, 'vite.config.ts'), false)
  return emptyPage
}

/** The app as it was then, with today's packages. Nothing where the commit isn't at hand, as in a shallow clone. */
export async function buildCommit(commit: string): Promise<string | undefined> {
  const source = mkdtempSync(join(tmpdir(), 'commit-'))
  const archive = join(source, 'source.tar')
  if (spawnSync('git', ['archive', '--output', archive, commit], { cwd: root }).status !== 0) return undefined
  execFileSync('tar', ['-xf', archive], { cwd: source })
  symlinkSync(join(root, 'node_modules'), join(source, 'node_modules'))
  return buildPage(source, join(source, 'vite.config.ts'), 'public')
}

async function buildPage(folder: string, configFile: string, publicDir: string | false): Promise<string> {
  const outDir = mkdtempSync(join(tmpdir(), 'build-'))
  await build({ configFile, root: folder, publicDir, logLevel: 'silent', build: { outDir, emptyOutDir: true } })
  return outDir
}
