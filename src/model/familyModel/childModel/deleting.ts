import { error as logError } from '~/client/log'

export interface DeletedChild {
  familyKey: string
  childKey: string
}
type DeletingHandler = (child: DeletedChild) => unknown

const handlerz = new Set<DeletingHandler>()

/** For what the phone keeps of a profile outside the app, such as a feed that was started by voice: it must go first. */
export function onChildDeleting(handler: DeletingHandler): () => void {
  handlerz.add(handler)
  return () => handlerz.delete(handler)
}

/** Never fails: a profile can be deleted all the same. */
export async function tellChildDeleting(child: DeletedChild): Promise<void> {
  await Promise.all([...handlerz].map((handler) => Promise.resolve(child).then(handler).catch(logError)))
}
