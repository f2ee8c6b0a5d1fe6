import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { consoleLogger, messageOf } from '../server/log'
import { moveIn } from './move'
import { readProject } from './project'
import { connect } from './services'

/** `npm run move <folder>`, for whoever has a key of the project. */
async function main([folder]: string[]): Promise<number> {
  if (!folder) throw new Error('Name the folder that "server/admin.ts backup" has made.')
  const json = readFileSync('project.json', 'utf8')
  readProject(json)
  const refused = await moveIn(resolve(folder), connect(consoleLogger, Date.now, JSON.parse(json)))
  for (const account of refused) console.error(`Not taken: ${account}`)
  console.log('Moved.')
  return refused.length ? 1 : 0
}

main(process.argv.slice(2))
  .catch((error: unknown) => {
    console.error(messageOf(error))
    return 1
  })
  // the connection to the database would keep it running
  .then((code) => process.exit(code))
