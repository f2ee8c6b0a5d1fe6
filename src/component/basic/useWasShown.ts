import { useState } from 'react'

/** True from the first time that something is shown: until then it needn't be drawn, and from then on it keeps its state. */
export function useWasShown(isShown: boolean): boolean {
  const [wasShown, setWasShown] = useState(isShown)
  if (isShown && !wasShown) setWasShown(true)
  return wasShown || isShown
}
