import { readFileSync } from 'node:fs'
import { logger } from 'firebase-functions'
import { setGlobalOptions } from 'firebase-functions/options'
import { createFunctions } from './functions'
import { readProject } from './project'
import { connect } from './services'

// beside the folder of this bundle
setGlobalOptions({ region: readProject(readFileSync(new URL('../project.json', import.meta.url), 'utf8')).region })

export const { app, takeIn, beginStream, photos, sweep, push, remind, pages } = createFunctions(
  connect((event, details) => logger.info(event, details)),
)
