/** What models are made of. */

export { attachingBackgroundModel, WithAttachToSource } from './backgroundCopy'
export { DbHelper } from './DbHelper'
export { LocalStorageMapModel, LocalStorageModel } from './localStorage'
export { ModelCache } from './ModelCache'
export { memo, oneOf } from './memo'
export { ModelKeyzModel, ModelzModel } from './modelz'
export { snapMap, snapVals } from './snap'
export { MultiSubModel, SubModel, SubModelz } from './subModel'
