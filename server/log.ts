/** One line an event. Addresses, tokens and passwords never go in here. */
export type Logger = (event: string, details?: Record<string, unknown>) => void

export const nullLogger: Logger = () => {}

export const consoleLogger: Logger = (event, details) => {
  console.log(`${new Date().toISOString()} ${event}${details ? ` ${JSON.stringify(details)}` : ''}`)
}

export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error))
