import { bin, buildApp, install, start } from './tool.mjs'

install()
buildApp()
start(bin('tsx'), ['server/main.ts'])
