import { logger } from 'firebase-functions'
import { createFunctions } from './functions'
import { connect } from './services'

export const { app, takeIn, beginStream, photos, sweep, push, remind, pages } = createFunctions(
  connect((event, details) => logger.info(event, details)),
)
