/** How records, their photos and their sums look, on every tab. */
export { DaySummary } from './DaySummary'
export { DetailRow, type DetailRowProps } from './DetailRow'
export { DetailRowBase, DetailSep } from './DetailRowBase'
export { LabeledGraph } from './LabeledGraph'
export { NoteEditor, NoteIndicator } from './Note'
export { Photo, PhotoFrame, PhotoImage } from './Photo'
export { sortTrackTypeKeyz } from './sortTrackTypeKeyz'
