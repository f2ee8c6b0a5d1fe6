import { useState } from 'react'
import { tagError } from '~/client/crash'
import { error as logError } from '~/client/log'
import { alert } from '~/platform/ui'
import { t } from '~/ui/translate'
import { FormError } from '~/util/formError'
import { ButtonRow } from '../kit'
import { type ExportOptions, exportCsvData } from './exportCsvData'

/** "Export Data", on every kind of profile. */
export function ExportRow({ tagBase, ...options }: ExportOptions & { tagBase: string }) {
  const [isBusy, setBusy] = useState(false)
  const run = async () => {
    if (isBusy) return
    setBusy(true)
    try {
      await exportCsvData(options)
    } catch (error) {
      logError('exportCsvData', error)
      if (error instanceof FormError) alert('Export Failed', t`error.form.${String(error.formError.form)}`)
      else {
        tagError(error, 'exportCsvData')
        alert('Export Failed', 'The file could not be made. Please try again or contact support.')
      }
    }
    // a short export is over before the second half of a double tap
    setTimeout(() => setBusy(false), 500)
  }
  return (
    <ButtonRow
      displayBoth
      label="Export Data"
      onPress={run}
      selectable={false}
      tagClick={`exportData_${tagBase}`}
      testID="exportData"
      value={isBusy ? 'Exporting…' : null}
    />
  )
}
