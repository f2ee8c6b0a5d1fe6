import { useEffect } from 'react'
import { platform, type ShortcutItem } from '~/platform'

type Items = readonly ShortcutItem[] | null
const stack: { items: Items }[] = []
const publish = () => platform.shortcuts.set(stack.at(-1)?.items ?? null)

/** One publisher's items. The publisher that came last is on show; when it goes, the one before it is again. */
export class ShortcutItemzManager {
  private readonly entry: { items: Items } = { items: null }

  replace(items: Items): void {
    this.entry.items = items
    if (!stack.includes(this.entry)) stack.push(this.entry)
    publish()
  }

  remove(): void {
    const at = stack.indexOf(this.entry)
    if (at < 0) return
    stack.splice(at, 1)
    publish()
  }
}

/** Declares the shortcuts of the app's icon while it is shown. */
export function ShortcutItems({ items }: { items: Items | undefined }): null {
  useEffect(() => {
    const manager = new ShortcutItemzManager()
    manager.replace(items ?? null)
    return () => manager.remove()
  }, [items])
  return null
}
