import { bin, install, start } from './tool.mjs'

install()
start(bin('tsx'), ['watch', '--clear-screen=false', 'server/main.ts'])
start(bin('vite'), [])
