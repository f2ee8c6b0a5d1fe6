/** How records, their photos and their sums look, on every tab. */
export { DaySummary, type DaySummaryProps } from './DaySummary'
export { DetailRow, DetailRowGeneralTrack, DetailRowList, type DetailRowProps } from './DetailRow'
export { DetailRowBase, type DetailRowBaseProps, DetailSep } from './DetailRowBase'
export { LabeledGraph, type LabeledGraphProps } from './LabeledGraph'
export { NoteEditor, NoteIndicator } from './Note'
export { Photo, PhotoFrame, PhotoImage, type PhotoProps } from './Photo'
export { sortTrackTypeKeyz } from './sortTrackTypeKeyz'
