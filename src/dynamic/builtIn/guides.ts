/** What the guides show while they load and when they can't. The measures are those of the pages, so that nothing jumps. */

import type { AnyStyle } from '~/ui/style'
import { range } from '~/util/list'
import type { Section } from '../document/types'
import { backButton, centered, floatingBackButton, heading, text, touchable, view } from './sections'

/**
 * Counts on for the whole module, so that no two calls of `placeholder` give the same id.
 */
let placeholders = 0
/**
 * The caller's style is spread last and wins over the radius of 6: the chips have 13, the picture
 * of an article 0.
 */
const placeholder = (style: AnyStyle, backgroundColor = '@skeleton'): Section => ({
  id: `sk-${++placeholders}`,
  ...view({ backgroundColor, borderRadius: 6, ...style }),
})
const line = (width: `${number}%`) => placeholder({ height: 14, marginTop: 12, width }, '@skeletonSubtle')
const chips = (style: AnyStyle) =>
  view(
    { flexDirection: 'row', gap: 8, ...style },
    ...[72, 88].map((width) => placeholder({ borderRadius: 13, height: 26, width }, '@skeletonSubtle')),
  )

/**
 * The tag is the label and the event's parameter at once. The path is given apart, because 'All'
 * leads to plain 'guides' and not to a tag.
 */
const tab = (tag: string, path: string) =>
  touchable(
    [
      { type: 'tagEvent', name: 'click_guide_tag_filter', params: { tag } },
      { type: 'navigate', mode: 'replace', path },
    ],
    {
      style: {
        ...centered,
        backgroundColor: '@skeleton',
        borderRadius: 22,
        minHeight: 44,
        paddingHorizontal: 20,
        touchColor: 'transparent',
      },
    },
    text(tag, { fontSize: 16, fontWeight: '500' }),
  )

/**
 * Built once and shared by the loading and the failed list. With flexGrow 0 the row takes no spare
 * height.
 */
const tabs: Section = {
  type: 'scroll',
  props: {
    children: [tab('All', 'guides'), tab('Feeding', 'guides/tag/Feeding'), tab('Sleep', 'guides/tag/Sleep')],
    contentContainerStyle: { gap: 8 },
    horizontal: true,
    showsHorizontalScrollIndicator: false,
    style: { flexGrow: 0, marginTop: 20 },
  },
}

/**
 * A function and not a constant: each of the list's three calls must draw new ids for its
 * placeholders.
 */
const teaser = () =>
  view(
    { marginTop: 28 },
    placeholder({ aspectRatio: 1.6, borderRadius: 16 }),
    placeholder({ height: 24, marginTop: 16, width: '72%' }),
    line('92%'),
    chips({ marginTop: 16 }),
  )

/**
 * The role 'alert' has a screen reader speak the message when it appears.
 */
const failure = (what: string) =>
  text(
    `${what}\nPlease check your connection.`,
    { fontSize: 17, lineHeight: 26, marginTop: 96, textAlign: 'center' },
    { role: 'alert' },
  )

const ground = { backgroundColor: '@whiteSurface' }

/**
 * The loading and the failed list both come from here, so title, back button, heading and tabs
 * keep their place and only what follows the tabs differs.
 */
const list = (...content: Section[]) => ({
  id: 'guides',
  navigationOptions: { title: 'Guides' },
  layout: {
    safeAreaInset: { top: 'clear', bottom: 'clear' },
    style: ground,
    sections: [
      {
        id: 'guides-articles',
        ...view(
          { paddingHorizontal: 20, paddingTop: 8 },
          backButton({ marginBottom: 4, marginLeft: -14 }),
          heading('Guides for the ', 32, { children: [text('first year', { fontStyle: 'italic' })] }),
          tabs,
          ...content,
        ),
      },
    ],
  },
})

/**
 * `head` stands outside the padded content, so that a picture in it can be as wide as the page.
 */
const article = (head: Section, ...content: Section[]) => ({
  layout: {
    safeAreaInset: { top: 'skip', bottom: 'clear' },
    style: ground,
    sections: [head, { id: 'content', ...view({ paddingHorizontal: 24, paddingTop: 24 }, ...content) }],
  },
})

const loadingList = list(...range(3).map(teaser))
const failedList = list(failure('Unable to load articles.'))

export const guides = {
  loadingStates: {
    guides: loadingList,
    'guides/tag/*': loadingList,
    'guides/article/*': article(
      view({}, placeholder({ borderRadius: 0, height: 380 }), floatingBackButton),
      chips({}),
      placeholder({ height: 28, marginTop: 18, width: '90%' }),
      placeholder({ height: 28, marginTop: 10, width: '55%' }),
      placeholder({ height: 12, marginBottom: 16, marginTop: 16, width: '40%' }, '@skeletonSubtle'),
      ...range(8).map((i) => line(i % 4 === 3 ? '62%' : '100%')),
    ),
  },
  errorStates: {
    guides: failedList,
    'guides/tag/*': failedList,
    'guides/article/*': article(
      backButton({ backgroundColor: '@skeleton', marginLeft: 8, marginTop: 8 }),
      failure('Unable to load this article.'),
    ),
  },
}
