/** The observable models that the whole data layer stands on. */

export { BaseSqlModel, type TrackJsonRow, type TrackStore } from './BaseSqlModel'
export { BaseItemzModel, ChildItemzModel, type ChildRef, type ChildzOwner, KeyzModel } from './itemz'
export { type Lack, lackOf } from './lack'
export { Model } from './Model'
export { ModelEmitter } from './ModelEmitter'
export { ModelStatus } from './ModelStatus'
export { WrapperModel } from './WrapperModel'
