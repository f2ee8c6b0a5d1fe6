import type { Screens } from '~/router/screens'

export const screens: Screens = {
  '/history': () => import('./timeline/HistoryTimelineScreen').then((m) => m.HistoryTimelineScreen),
  '/history/timeline/selectBabyMenu': () =>
    import('./compare/SelectBabyScreen').then((m) => m.HistoryTimelineSelectBabyMenuScreen),
  '/select/historyFilter': () => import('./filter/HistoryFilterScreen').then((m) => m.HistoryFilterScreen),
  '/select/picker': () => import('./SelectPickerScreen').then((m) => m.SelectPickerScreen),
  '/activity/share': () => import('./photo/SharePreviewScreen').then((m) => m.SharePreviewScreen),
}
