/**
 * Long lists of records.
 *
 *     <TrackList trackz={trackz} familyKey={familyKey} nowDt={nowDt} tagBase="trendDetail" emptyLabel="No entries"
 *       onPressItem={openEditor} onPressPhoto={openPhoto} />
 *
 * `trackz` come in the order shown, and are absent while they load. `renderItem` draws another row in the place of the usual
 * one; `TrackRow` is the pressable ground for it. `RowList` is the same list without days. `useTrackLinks` gives the two
 * handlers for a profile. Rows are drawn again only when a property changes: hand in functions that stay the same.
 */
export { type DaySection, toDaySectionz } from './daySections'
export { NoRows, RowList } from './RowList'
export { TrackList } from './TrackList'
export { TrackListItem, TrackRow } from './TrackListItem'
export { type TrackLinks, useTrackLinks } from './useTrackLinks'
