import type { Backend } from '../backend'

export const isMember = ({ backend: { tree } }: { backend: Backend }, familyKey: string, uid: string): boolean =>
  tree.get(`familyz/${familyKey}/userKeyz/${uid}`) === true
