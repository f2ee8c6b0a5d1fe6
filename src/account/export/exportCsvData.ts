import type { RootModel } from '~/model/rootModel/RootModel'
import { shareCsvExport } from '~/native/share'
import type { NamedProfile, ProfileParams } from '~/navigation/params'
import { now } from '~/util/clock'
import { toIsoDate } from '~/util/date'

export interface ExportOptions extends ProfileParams {
  /** Where the file's name comes from. */
  childz?: readonly NamedProfile[] | null
  rootModel: RootModel
}

/** Hands one profile's records to the share sheet, as a table. */
export async function exportCsvData({ childKey, childz, familyKey, rootModel }: ExportOptions): Promise<void> {
  const csv = await rootModel.user().generateCsvExport({ childKey, familyKey })
  await shareCsvExport(csv, toFileName(childz?.find(({ key }) => key === childKey)?.name, now()))
}

export function toFileName(name: string | undefined, nowDt: Date): string {
  const letters = name?.replace(/[^a-z0-9]/gi, '').toLowerCase()
  return `export_kuvi_${letters ? `${letters}_` : ''}${toIsoDate(nowDt).replaceAll('-', '')}.csv`
}
