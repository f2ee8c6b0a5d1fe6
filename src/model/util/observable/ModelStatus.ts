/** Whether a screen has got its model's first value. */
export const ModelStatus = { LOADING: 'LOADING', LOADED: 'LOADED' } as const
export type ModelStatus = keyof typeof ModelStatus
