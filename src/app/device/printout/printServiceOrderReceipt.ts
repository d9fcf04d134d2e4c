/*
 * Prints a non-fiscal receipt for a sale that carries a service order code. It first rules out the
 * cases without such a receipt and answers false, then lays out the lines and sends them as one
 * job. True comes back after printContent has resolved, and its rejection passes through to the
 * caller.
 */
import type { AppThunk } from '@/core/store'
import { PrintBuilder } from '@/device/print/PrintBuilder'
import { printContent } from '@/device/print/printContent'
import { db } from '@/helper/Database/database'
import { dateLibrary } from '@/helper/Function/dates'
import { buildStoreHeader, spread } from './blocks'
import { getPaperName, getPrintedNumber, money } from './documentContext'

/** The receipt of the service order that a sale settled; false when there is none. Throws when the printer fails. */
export function printServiceOrderReceipt(iddocument: string): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { HelperSettings: settings } = getState()
    // Checked before the database is read, so an empty id never reaches the lookup.
    if (settings.printer.model === 'screen' || !iddocument) return false
    const document = await db.document.get(iddocument)
    // The optional chaining also covers a missing record: undefined is not 'sale', so the answer
    // is false instead of an error. A sale with a document_group gets no receipt either.
    if (document?.operation !== 'sale' || !document.service_order_code || document.document_group) return false

    const builder = new PrintBuilder(settings)
    // An empty value gives an empty array, which the spread below drops, so no label is printed
    // without its value.
    const field = (label: string, value: unknown) => (value ? [`${label}: ${value}`] : [])
    const series = document.document_series ? `  Série: ${document.document_series}` : ''
    const details = [
      ...field('Item do Cliente', document.service_order_item_description),
      ...field('Cliente', document.customer_name),
      dateLibrary(document.created).format('[Data:] DD/MM/YYYY  [Hora:] HH:mm:ss'),
      `${getPaperName(document)}: ${getPrintedNumber(document)}${series}`,
    ]
    await printContent(getState(), dispatch, [
      builder.reset(),
      buildStoreHeader(builder, settings),
      builder.centered('COMPROVANTE DA OS', true),
      builder.centered('SEM VALOR FISCAL', true),
      builder.line(),
      builder.text(`OS nº ${document.service_order_code}`, true),
      ...details.map(line => builder.text(line)),
      builder.line(),
      builder.text(spread('TOTAL', money(document.total_document), builder.columns), true),
      builder.feed(),
    ])
    return true
  }
}
