import { buildApp, buildServer, install, start } from './tool.mjs'

install()
buildApp()
start(process.execPath, [await buildServer()])
