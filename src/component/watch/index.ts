export * from './useWatch'
