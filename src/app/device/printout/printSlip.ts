import type { AppThunk } from '@/core/store'
import { PrintBuilder } from '@/device/print/PrintBuilder'
import { printContent } from '@/device/print/printContent'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { buildStoreHeader } from './blocks'

/** Prints a slip that the customer takes along beside his coupon: who sold, what it is, when it was printed, its lines. */
export function printSlip(title: string, buildLines: (builder: PrintBuilder) => string[]): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings: settings } = getState()
    const builder = new PrintBuilder(settings)
    await printContent(getState(), dispatch, [
      builder.reset(),
      buildStoreHeader(builder, settings),
      builder.centered(title, true),
      builder.centered(`Impresso em: ${dateLibrary(trustedNow()).format('DD/MM/YYYY HH:mm:ss')}`),
      ...buildLines(builder),
    ])
  }
}
