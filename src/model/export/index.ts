/** All records of the user as one CSV text. */
import type { TrackDbObj } from '~/commons/types'
import type { ChildDbObj } from '~/model/childType'
import { wait } from '~/util/async'
import { FormError } from '~/util/formError'
import { ExportDataSink, ExportDataSource, exportUserData } from './exportUserData'

const NAMES_MILLIS = 2000

interface Readable<T> {
  get(): Promise<T>
}
interface Family {
  fill(): Promise<boolean>
  familyChildzForExport(): Readable<(ChildDbObj & { key: string })[]>
  trackzForExport(): Readable<(TrackDbObj & { key: string })[]>
  familyUserz(): Readable<{ key: string; name?: string }[]>
}
/** The user model, as far as the export needs it. */
interface Owner {
  readonly email: string | null
  readonly userKey: string
  familyKeyz(): Readable<string[]>
  family(familyKey: string): Family | undefined
}
export interface ExportFilter {
  childKey?: string
  familyKey?: string
}

export async function exportCsvData(userModel: Owner, filter: ExportFilter = {}): Promise<string> {
  const sink = new ExportDataSink.String()
  await exportUserData(new AppExportDataSource(userModel, filter), sink)
  return sink.get()
}

class AppExportDataSource extends ExportDataSource {
  private readonly userModel: Owner
  private readonly filter: ExportFilter

  constructor(userModel: Owner, filter: ExportFilter) {
    super()
    this.userModel = userModel
    this.filter = filter
  }

  override getUser() {
    const { email, userKey } = this.userModel
    return { userEmail: email, userKey }
  }

  override async getUserFamilyKeyz() {
    const familyKeyz = await this.userModel.familyKeyz().get()
    const { familyKey } = this.filter
    return familyKey ? familyKeyz.filter((key) => key === familyKey) : familyKeyz
  }

  override async getFamilyChildz(familyKey: string) {
    const childz = await this.familyModel(familyKey).familyChildzForExport().get()
    const { childKey } = this.filter
    return childKey ? childz.filter(({ key }) => key === childKey) : childz
  }

  /** Of one profile: also what belongs to the whole family, such as pumping. */
  override async getFamilyTrackz(familyKey: string) {
    const family = this.familyModel(familyKey)
    // what comes next may be the end of the account: a part of the history must not pass for all of it
    if (!(await family.fill())) throw new FormError({ form: 'historyMissing' })
    const trackz = await family.trackzForExport().get()
    const { childKey } = this.filter
    return childKey ? trackz.filter((track) => !track.childKey || track.childKey === childKey) : trackz
  }

  /** The records are all on this device; the caregivers' names may need a network, and the file can do without them. */
  override getFamilyUserz(familyKey: string) {
    return Promise.race([this.familyModel(familyKey).familyUserz().get(), wait(NAMES_MILLIS).then(() => [])])
  }

  private familyModel(familyKey: string): Family {
    const family = this.userModel.family(familyKey)
    if (!family) throw new Error(`family '${familyKey}' isn't open`)
    return family
  }
}
