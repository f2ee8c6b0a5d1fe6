import { pathToFileURL } from 'node:url'
import { buildApp, buildServer, install, root } from './tool.mjs'

install({ toStart: true })
buildApp()
if (!process.env.VITE_CONTACT_EMAIL)
  console.log('“Contact support” leads to a mailbox that nobody has, unless VITE_CONTACT_EMAIL names yours.')
const server = await buildServer()
process.chdir(root)
// In this very process: who ends it ends the server, and who watches it sees how the server ended. For the same reason package.json
// says `exec`: npm passes a signal on to its shell only.
await import(pathToFileURL(server))
