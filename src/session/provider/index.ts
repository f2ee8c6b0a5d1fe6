/** What the whole app shares besides the user's data. */

export { BadgeProvider, useBadgeContext } from './BadgeProvider'
export { HistoryShareContext, HistoryShareProvider, useHistoryShare } from './HistoryShareProvider'
export { ThemeProvider, useAppTheme } from './ThemeProvider'
