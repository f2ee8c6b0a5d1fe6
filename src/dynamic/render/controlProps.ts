/**
 * Which of a document's properties reach a control, and as what. The toolkit hands some others on to the browser's own
 * elements ("href", "dangerouslySetInnerHTML"), where they could run code beside the family's records.
 */
import type { ImageStyle } from '~/platform/ui'
import type { AnyStyle } from '~/ui/style'
import { isObject } from '~/util/value'
import { toFields, toText } from '../document/parse'
import type { Fields } from '../document/types'

type Kinds = Readonly<Record<string, 'string' | 'number' | 'boolean'>>

const everywhere: Kinds = {
  accessibilityHint: 'string',
  accessibilityLabel: 'string',
  accessibilityRole: 'string',
  accessible: 'boolean',
  'aria-busy': 'boolean',
  'aria-checked': 'boolean',
  'aria-expanded': 'boolean',
  'aria-hidden': 'boolean',
  'aria-label': 'string',
  'aria-level': 'number',
  'aria-pressed': 'boolean',
  'aria-selected': 'boolean',
  pointerEvents: 'string',
  role: 'string',
  testID: 'string',
}

const byType = {
  image: { blurRadius: 'number', resizeMode: 'string', tintColor: 'string' },
  scroll: {
    horizontal: 'boolean',
    pagingEnabled: 'boolean',
    scrollEnabled: 'boolean',
    showsHorizontalScrollIndicator: 'boolean',
    showsVerticalScrollIndicator: 'boolean',
    snapToInterval: 'number',
  },
  svg: {},
  text: {
    allowFontScaling: 'boolean',
    ellipsizeMode: 'string',
    maxFontSizeMultiplier: 'number',
    numberOfLines: 'number',
    selectable: 'boolean',
  },
  touchable: { disabled: 'boolean', hitSlop: 'number' },
  video: {
    controls: 'boolean',
    muted: 'boolean',
    paused: 'boolean',
    poster: 'string',
    repeat: 'boolean',
    resizeMode: 'string',
  },
  view: {},
} satisfies Record<string, Kinds>

export function controlProps(type: keyof typeof byType, props: Fields): object {
  const kinds: Kinds = { ...everywhere, ...byType[type] }
  return Object.fromEntries(Object.entries(props).filter(([name, value]) => typeof value === kinds[name]))
}

/** The toolkit reads each value itself; one that it throws on costs only its own section. */
export const toStyle = (...styles: unknown[]): (AnyStyle & ImageStyle)[] => styles.flat().filter(isObject)

/** The address alone: a source with shapes of its own would be drawn into the page. */
export const toSource = ({ source, uri }: Fields): { uri: string } => ({
  uri: toText(toFields(source)?.uri) ?? toText(uri) ?? '',
})
