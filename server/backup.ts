import { copyFileSync, cpSync, existsSync, linkSync, mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { copyDatabase } from './store/sql'

/** Copies the data of a server, which may go on running, into a new folder. That is there only once it is whole. */
export function backUp(dataDir: string, folder: string): void {
  if (existsSync(folder)) throw new Error(`${folder} exists already; name a new folder.`)
  const part = `${folder}.part`
  rmSync(part, { recursive: true, force: true })
  mkdirSync(part, { recursive: true })
  // phones go on to hear of changes that aren't in this copy. If it is put back one day, they notice by the run that it lacks
  const forget = 'delete from start where number = (select max(number) from start)'
  copyDatabase(join(dataDir, 'kuvi.db'), join(part, 'kuvi.db'), forget)
  copyPhotos(join(dataDir, 'photo'), join(part, 'photo'))
  const site = join(dataDir, 'site')
  if (existsSync(site)) cpSync(site, join(part, 'site'), { recursive: true })
  renameSync(part, folder)
}

function copyPhotos(from: string, to: string): void {
  mkdirSync(to)
  for (const entry of readdirSync(from, { withFileTypes: true })) {
    const [source, target] = [join(from, entry.name), join(to, entry.name)]
    try {
      if (entry.isDirectory()) copyPhotos(source, target)
      else if (!entry.name.endsWith('.part')) copyPhoto(source, target)
    } catch (error) {
      // deleted meanwhile
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error
    }
  }
}

/** A stored photo never changes, so a second name for it is enough, and takes no room. Another disk needs a real copy. */
function copyPhoto(source: string, target: string): void {
  try {
    linkSync(source, target)
  } catch {
    copyFileSync(source, target)
  }
}
