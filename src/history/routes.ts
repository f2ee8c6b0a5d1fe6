import type { Screens } from '~/router/screens'

export const screens = {
  '/history': () => import('./timeline/HistoryTimelineScreen').then((m) => m.HistoryTimelineScreen),
  '/history/timeline/selectBabyMenu': () =>
    import('./compare/SelectBabyScreen').then((m) => m.HistoryTimelineSelectBabyMenuScreen),
  '/select/historyFilter': () => import('./filter/HistoryFilterScreen').then((m) => m.HistoryFilterScreen),
  '/select/picker': () => import('./SelectPickerScreen').then((m) => m.SelectPickerScreen),
  '/activity/photo': () => import('./photo/PhotoScreen').then((m) => m.PhotoScreen),
  '/history/album': () => import('./lists/HistoryAlbumScreen').then((m) => m.HistoryAlbumScreen),
  '/history/grow': () => import('./growth/HistoryGrowScreen').then((m) => m.HistoryGrowScreen),
  '/history/grow/milestone': () =>
    import('./milestone/HistoryGrowMilestoneScreen').then((m) => m.HistoryGrowMilestoneScreen),
  '/history/medical': () => import('./lists/groupScreens').then((m) => m.HistoryMedicalScreen),
  '/history/notes': () => import('./lists/notePhotoScreens').then((m) => m.HistoryNoteListScreen),
  '/history/parent/note': () => import('./lists/groupScreens').then((m) => m.HistoryParentNoteScreen),
  '/history/photos': () => import('./lists/notePhotoScreens').then((m) => m.HistoryPhotoListScreen),
  '/activity/share': () => import('./photo/SharePreviewScreen').then((m) => m.SharePreviewScreen),
} satisfies Screens
