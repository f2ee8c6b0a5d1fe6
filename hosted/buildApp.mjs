// Builds the app for the project that `project.json` names, and puts the documents of the content pages beside the functions.
import { cpSync, readFileSync } from 'node:fs'
import { buildApp, fail } from '../scripts/tool.mjs'
import { appSettings, readProject } from './project.ts'

try {
  Object.assign(process.env, appSettings(readProject(readFileSync('project.json', 'utf8'))))
} catch (error) {
  fail(error.message)
}
buildApp('hosted/dist/app')
cpSync('../server/content/documents', 'dist/documents', { recursive: true })
