/** The way to the web shop. What is sold there, and for how much, only the shop itself says. */
import { shopAccountUrl, shopUrl } from '~/client/constants'
import { centered, floatingBackButton, heading, picture, text, touchable, view } from './sections'

/**
 * Half the size as radius makes a circle, and the picture takes 0.6 of it: a size of 120 gives a
 * radius of 60 and a picture of 72. The name goes into the middle of the picture's name, so
 * 'sleep' asks for 'section/sectionicon_sleepoutline'.
 */
const icon = (name: string, backgroundColor: string, size: number) =>
  view(
    { ...centered, backgroundColor, borderRadius: size / 2, height: size, width: size },
    picture(`section/sectionicon_${name}outline`, {
      height: size * 0.6,
      tintColor: '@kuviBlueDark',
      width: size * 0.6,
    }),
  )

/**
 * Has the role of a link, since a press opens an address. `isMain` changes nothing but the
 * colours.
 */
const button = (label: string, url: string, isMain = false) =>
  touchable(
    [{ type: 'link', url }],
    {
      accessibilityRole: 'link',
      style: { ...centered, backgroundColor: isMain ? '@kuviBlueLight' : '@skeleton', borderRadius: 24, minHeight: 48 },
    },
    text(label, { color: isMain ? '@whiteWhite' : '@kuviBlueWhite', fontSize: 16, fontWeight: '500' }),
  )

/**
 * Lines are 1.5 times the font size: 24 for 16, 27 for 18.
 */
const sentence = (words: string, fontSize = 16) =>
  text(words, { color: '@charcoal', fontSize, lineHeight: fontSize * 1.5 })

/**
 * With flex 1 the words take the width that the icon leaves, and wrap there.
 */
const benefit = (name: string, color: string, title: string, words: string) =>
  view(
    { flexDirection: 'row', gap: 16 },
    icon(name, color, 48),
    view({ flex: 1, gap: 4 }, heading(title, 20, { 'aria-level': 2 }), sentence(words)),
  )

/**
 * The back button comes last and so lies over the rest. Its absolute position keeps it out of the
 * row, and the icons stay centred. The padding of 56 clears the button, which ends at 8 + 44 = 52.
 */
const hero = view(
  { ...centered, backgroundColor: '@creamDark', flexDirection: 'row', gap: 12, height: 280, paddingTop: 56 },
  icon('feedbottle', '@sunnyYellowIcon', 84),
  icon('sleep', '@softBlueIcon', 120),
  icon('routine', '@dustyRoseIcon', 84),
  floatingBackButton,
)

const content = view(
  { gap: 28, padding: 24 },
  view({ gap: 8 }, heading('The Kuvi shop', 32), sentence('Have a look around, whenever you have a hand free.', 18)),
  button('Visit the Shop', shopUrl, true),
  benefit('album', '@softGreenIcon', 'Beside the app', 'The shop opens in your browser. Running timers keep running.'),
  benefit(
    'parentnote',
    '@lilacIcon',
    'Your entries stay here',
    'Opening the shop shares nothing that you have recorded.',
  ),
  view({ gap: 12 }, button('See All Products', shopUrl), button('Your Shop Account', shopAccountUrl)),
)

/**
 * A whole page, where the guides bring only what is shown while loading or on failure.
 */
export const shop = {
  pages: {
    shop: {
      id: 'shop',
      navigationOptions: { title: 'Shop' },
      layout: { safeAreaInset: { top: 'skip', bottom: 'clear' }, sections: [hero, content] },
    },
  },
}
