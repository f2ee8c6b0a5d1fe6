/** What models are made of. */

export { attachingBackgroundModel, WithAttachToSource } from './backgroundCopy'
export { DbHelper } from './DbHelper'
export { LocalStorageBaseModel, LocalStorageMapModel, LocalStorageModel } from './localStorage'
export { ModelCache } from './ModelCache'
export { memo, newMemoFn } from './memo'
export { type Closable, ModelKeyzModel, ModelzModel } from './modelz'
export { path, snapHead, snapKeys, snapMap, snapVal, snapVals } from './snap'
export { MultiSubModel, type MultiSubModelConfig, SubModel, SubModelz } from './subModel'
