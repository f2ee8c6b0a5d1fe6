// Builds the app for the project that `project.json` names, and puts the documents of the content pages beside the functions.
import { cpSync, readFileSync } from 'node:fs'
import { buildApp } from '../scripts/tool.mjs'

const { apiKey, databaseURL, projectId } = JSON.parse(readFileSync('project.json', 'utf8'))
const functions = `https://us-central1-${projectId}.cloudfunctions.net`
Object.assign(process.env, {
  VITE_API_KEY: apiKey,
  VITE_ACCOUNTS_URL: 'https://identitytoolkit.googleapis.com',
  VITE_TOKENS_URL: 'https://securetoken.googleapis.com',
  VITE_DATABASE_URL: databaseURL,
  VITE_FUNCTIONS_URL: functions,
  // a function gets what follows its name
  VITE_FILES_URL: `${functions}/photos/v0/b/kuvi`,
  VITE_PAGES_URL: `${functions}/pages/dynamicPage`,
  VITE_PUSH_URL: `${functions}/push/push`,
})
buildApp('hosted/dist/app')
cpSync('../server/content/documents', 'dist/documents', { recursive: true })
