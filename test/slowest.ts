import type { Reporter } from 'vitest/node'

/** Says after a whole run where the time went. */
export const slowest: Reporter = {
  onTestRunEnd(modules) {
    const files = modules.map((file) => ({
      name: file.relativeModuleId,
      seconds: Math.round(file.diagnostic().duration / 1000),
    }))
    const slow = files.filter(({ seconds }) => seconds >= 5).sort((a, b) => b.seconds - a.seconds)
    if (files.length > 20 && slow.length)
      console.log(
        `\nSlowest files:\n${slow
          .slice(0, 8)
          .map(({ name, seconds }) => `  ${seconds} s  ${name}`)
          .join('\n')}`,
      )
  },
}
