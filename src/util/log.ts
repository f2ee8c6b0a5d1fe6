export type LogLevel = 'debug' | 'info' | 'warn' | 'error'
export interface LogLine {
  at: Date
  name: string
  level: LogLevel
  parts: readonly unknown[]
}
export type LogSink = (line: LogLine) => void
export type Logger = Record<LogLevel, (...parts: unknown[]) => void>

/** A root with its own sinks and level; its loggers are named after the path of the code that writes. */
export class LogRoot {
  private readonly sinkz = new Set<LogSink>()
  debugEnabled = false

  addSink(sink: LogSink): () => void {
    this.sinkz.add(sink)
    return () => this.sinkz.delete(sink)
  }

  named(name: string): Logger {
    const write =
      (level: LogLevel) =>
      (...parts: unknown[]) => {
        if (level === 'debug' && !this.debugEnabled) return
        for (const sink of this.sinkz) sink({ at: new Date(), name, level, parts })
      }
    return { debug: write('debug'), info: write('info'), warn: write('warn'), error: write('error') }
  }
}
