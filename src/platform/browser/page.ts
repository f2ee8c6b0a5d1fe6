/** Small pages and sheets of the system around the app. They must work before the app has loaded, so they are plain elements. */
import { ensureUiColors } from '../ui/colors'

type Child = Node | string
export function element<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  props: Partial<HTMLElementTagNameMap[K]> = {},
  ...children: Child[]
): HTMLElementTagNameMap[K] {
  const node = document.createElement(tag)
  Object.assign(node, props)
  node.append(...children)
  return node
}

export interface SheetOptions {
  title: string
  text?: string
  buttons: readonly string[]
}

/** Asks in a sheet; the answer is the pressed button's place, or nothing when it was dismissed. */
export function askInSheet({ title, text, buttons }: SheetOptions): Promise<number | undefined> {
  return new Promise((resolve) => {
    const sheet = element('dialog', { className: 'system-sheet' }, element('h2', {}, title))
    if (text) sheet.append(element('p', {}, text))
    buttons.forEach((label, i) => {
      const button = element('button', { type: 'button' }, label)
      button.onclick = () => finish(i)
      sheet.append(button)
    })
    const finish = (answer: number | undefined) => {
      sheet.remove()
      resolve(answer)
    }
    sheet.oncancel = () => finish(undefined)
    sheet.onclick = ({ target }) => {
      if (target === sheet) finish(undefined)
    }
    addStyle()
    document.body.append(sheet)
    sheet.showModal()
  })
}

/** A line at the top of the app that stays until it is pressed away. */
export function showBanner({
  title,
  text,
  onPress,
  onDismiss,
}: {
  title: string
  text?: string
  onPress?(): void
  onDismiss?(): void
}): () => void {
  const close = element(
    'button',
    { type: 'button', className: 'system-close', title: 'Dismiss', ariaLabel: 'Dismiss' },
    '×',
  )
  const body = element(
    onPress ? 'button' : 'div',
    { className: 'system-words' },
    element('b', {}, title),
    text ? element('span', {}, text) : '',
  )
  const banner = element('div', { className: 'system-banner', role: 'status' }, body, close)
  const remove = () => banner.remove()
  close.onclick = () => {
    remove()
    onDismiss?.()
  }
  if (onPress)
    body.onclick = () => {
      remove()
      onPress()
    }
  addStyle()
  const stack =
    document.querySelector('.system-banners') ??
    document.body.appendChild(element('div', { className: 'system-banners' }))
  stack.append(banner)
  return remove
}

/** A page in place of the app. Its text can change; `remove` uncovers the app. */
export function showPage({
  title,
  text,
  button,
}: {
  title: string
  text: string
  button?: { label: string; onPress(): void }
}) {
  const words = element('p', { role: 'status' }, text)
  const page = element('main', { className: 'system-page' }, element('h1', {}, title), words)
  if (button) {
    const press = element('button', { type: 'button' }, button.label)
    press.onclick = () => {
      press.disabled = true
      button.onPress()
    }
    page.append(press)
  }
  addStyle()
  document.body.append(page)
  return { say: (next: string) => words.replaceChildren(next), remove: () => page.remove() }
}

function addStyle(): void {
  // the app's own at night, whatever the system's: a white sheet would dazzle
  ensureUiColors()
  if (!document.getElementById('system-style')) document.head.append(element('style', { id: 'system-style' }, css))
}

const css = `
.system-page, .system-sheet, .system-banner {
  background: var(--ui-surface); color: var(--ui-text); font: 16px/1.45 system-ui, -apple-system, sans-serif; box-sizing: border-box;
}
.system-page {
  position: fixed; inset: 0; z-index: 2147483000; display: flex; flex-direction: column;
  align-items: center; justify-content: center; gap: 12px; padding: 32px; text-align: center;
}
.system-page h1 { font-size: 24px; line-height: 1.25; margin: 0; text-wrap: balance }
.system-page p { color: var(--ui-textSoft); margin: 0; max-width: 32ch }
.system-page button {
  margin-top: 16px; min-height: 48px; padding: 0 32px; border: 0; border-radius: 24px; font: 600 17px system-ui, sans-serif;
  background: var(--ui-tint); color: var(--ui-surface); cursor: pointer;
}
.system-page button:disabled { opacity: .5 }
.system-sheet {
  border: 0; border-radius: 16px; padding: 20px 20px 4px; width: min(360px, calc(100vw - 32px)); margin: auto auto 24px;
}
.system-sheet::backdrop { background: rgb(0 0 0 / .4) }
.system-sheet h2 { font-size: 17px; margin: 0 0 4px; text-align: center }
.system-sheet p { color: var(--ui-textSoft); margin: 0 0 12px; text-align: center; white-space: pre-wrap; overflow-wrap: anywhere; max-height: 40vh; overflow: auto }
.system-sheet button {
  display: block; width: 100%; min-height: 48px; border: 0; border-top: 1px solid var(--ui-line); background: none; color: var(--ui-tint);
  font: 500 17px system-ui, sans-serif; cursor: pointer;
}
.system-banners { position: fixed; z-index: 2147482000; top: 0; left: 0; right: 0; padding: max(8px, env(safe-area-inset-top)) 8px 0; max-height: 50vh; overflow: auto; pointer-events: none }
.system-banner {
  pointer-events: auto; display: flex; align-items: center; max-width: 480px; margin: 0 auto 8px; border-radius: 14px;
  box-shadow: 0 4px 20px rgb(0 0 0 / .25);
}
.system-words { flex: 1; min-width: 0; padding: 12px 0 12px 16px; border: 0; background: none; color: inherit; font: inherit; text-align: left }
button.system-words { cursor: pointer }
.system-words b, .system-words span { display: block; overflow-wrap: anywhere }
.system-words span { color: var(--ui-textSoft); font-size: 14px }
.system-close { width: 48px; height: 48px; border: 0; background: none; color: var(--ui-textSoft); font-size: 24px; cursor: pointer }
`
