/** From the begin to the end in ms, negative when the end is earlier; nothing when either is absent. */
export const duration = (begin: Date | null | undefined, end: Date | null | undefined): number | undefined =>
  begin && end ? end.getTime() - begin.getTime() : undefined
