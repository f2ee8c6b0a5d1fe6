import { platform } from '~/platform'

/** Texts that the home screen's widgets and the system's intents can read. Android has none: nothing is stored there. */
export const appGroup = {
  getString: async (key: string): Promise<string | undefined> => (await platform.appGroup?.getString(key)) ?? undefined,
  keys: async (): Promise<string[]> => (await platform.appGroup?.keys()) ?? [],
  setString: async (key: string, value: string | null | undefined): Promise<void> =>
    platform.appGroup?.setString(key, value ?? null),
}
