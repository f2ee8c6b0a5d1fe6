/** A row of `trackz`, one activity record. Instants are epoch milliseconds, flags 1 or 0. */
export interface TrackRow {
  key: string
  etag: string | null
  updateDt: number | null
  /** The whole stored record. */
  json: string
  beginDt: number
  familyKey: string
  /** Null for a record of the whole family. */
  childKey: string | null
  trackGroupKey: string
  trackTypeKey: string
  endDt: number | null
  formulaName: string | null
  medicineName: string | null
  note: string | null
  hasFeedBottleVolume: number | null
  hasFeedBottleBreastMilkVolume: number | null
  hasFeedBottleFormulaVolume: number | null
}
