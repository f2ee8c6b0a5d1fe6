export { setCurrentRootModel, whenRootModelReady } from './currentRootModel'
export { prepareRootModel, RootModelLifecycle, type RootModelServices, type RootModelState } from './RootModelLifecycle'
export {
  defaultRootModelServices,
  RootModelProvider,
  useRootModelLifecycle,
  useRootModelState,
} from './RootModelProvider'
export { useIsOwnerAway } from './useIsOwnerAway'
