import type { CDPSession } from 'playwright-core'

/** A thumb that crosses the screen in a quarter of a second and lets go while it moves. */
export async function swipe(
  session: CDPSession,
  from: { x: number; y: number },
  by: { x?: number; y?: number },
): Promise<void> {
  const STEPS = 15
  const { x = 0, y = 0 } = by
  const touch = (type: 'touchStart' | 'touchMove', step: number) =>
    session.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: [{ x: from.x + (x * step) / STEPS, y: from.y + (y * step) / STEPS }],
    })
  await touch('touchStart', 0)
  // each is answered with the next frame
  for (let step = 1; step <= STEPS; step++) await touch('touchMove', step)
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}
