import type { RootModel } from '~/model/rootModel/RootModel'

let current: RootModel | null = null
let waiting: ((rootModel: RootModel) => void)[] = []

/** For the lifecycle only. */
export function setCurrentRootModel(rootModel: RootModel | null): void {
  current = rootModel
  if (!rootModel) return
  const resolvers = waiting
  waiting = []
  for (const resolve of resolvers) resolve(rootModel)
}

/** The open root model, or the next one to open: who has just registered needs it before any screen shows it. */
export const whenRootModelReady = (): Promise<RootModel> =>
  current ? Promise.resolve(current) : new Promise((resolve) => waiting.push(resolve))
