import { spawn } from 'node:child_process'
import { until } from './kit'

/** The server as it really runs, in a process of its own. `nodeArgs` go to Node. */
export async function startServerProcess(env: Record<string, string>, ...nodeArgs: string[]) {
  const child = spawn(process.execPath, ['--import', 'tsx', ...nodeArgs, 'server/main.ts'], {
    env: { ...process.env, APP_DIR: undefined, PORT: '0', ...env },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const ended = new Promise((resolve) => child.once('exit', resolve))
  let output = ''
  child.stdout.on('data', (data: Buffer) => {
    output += data.toString()
  })
  const stop = async (signal: NodeJS.Signals = 'SIGKILL') => {
    child.kill(signal)
    await ended
  }
  const port = await until(() => /http:\/\/\S+:(\d+)/.exec(output)?.[1], 40_000).catch(async (error: unknown) => {
    await stop()
    throw error
  })
  return { port: Number(port), child, output: () => output, stop }
}
export type ServerProcess = Awaited<ReturnType<typeof startServerProcess>>
