import { alert } from '~/platform/ui'

/** Asks, in paragraphs, before something is sent or started. */
export const askFirst = (title: string, paragraphs: readonly string[], label: string, act: () => unknown): void =>
  alert(title, paragraphs.join('\n\n'), [
    { text: 'Cancel', style: 'cancel' },
    { text: label, onPress: () => void act() },
  ])
