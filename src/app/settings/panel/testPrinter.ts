/** The tests of printer and drawer use the settings as they are being edited. */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { cashDrawerUnavailableReason, sendCashDrawerPulse } from '@/device/print/openCashDrawer'
import { PrintBuilder } from '@/device/print/PrintBuilder'
import { printContent } from '@/device/print/printContent'
import { buildStoreHeader } from '@/device/printout/blocks'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { dateLibrary } from '@/helper/Function/dates'
import { getErrorMessage } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'
import { updateSettingsScene, withAllSections } from '@/settings/workingCopy'
import type { HelperSettings } from '@/type/HelperSettings'

/**
 * The key has 44 digits. The test page prints it as two barcodes of 22 digits each, and the QR
 * code carries it whole.
 */
const SAMPLE_KEY = '35260311222333000181650070000001239000012342'
const SAMPLE_PORTAL = 'https://www.homologacao.nfce.fazenda.sp.gov.br'
const SAMPLE_CONSULTATION = `${SAMPLE_PORTAL}/qrcode?p=${SAMPLE_KEY}|2|2|1|0123456789ABCDEF0123456789ABCDEF01234567`

const getEditedPrinter = ({ SceneSettings }: AppState) => withAllSections(SceneSettings.values).printer

export function testPrinter(): AppThunk<Promise<true | undefined>> {
  return async (dispatch, getState) => {
    // Read once, so the page is built for the same printer it is sent to, even if the operator
    // edits on while it prints.
    const printer = getEditedPrinter(getState())
    // Only the printer section comes from the working copy; the store's header is built from the
    // saved settings. The spread makes a new object, so the saved settings stay as they are.
    const settings = { ...getState().HelperSettings, printer }
    dispatch(updateSettingsScene({ printerTestLoading: true }))
    try {
      // The await matters: if the promise were returned as it is, a failed print would bypass the
      // catch, and the loading flag would go out while the page is still printing.
      return await printContent({ HelperSettings: settings }, dispatch, buildTestPage(settings), printer.address)
    } catch (error) {
      // This path returns nothing, which is where the undefined in the result type comes from.
      dispatch(dialogShow({ title: 'Erro ao imprimir', text: escapeHtml(getErrorMessage(error)) }))
    } finally {
      dispatch(updateSettingsScene({ printerTestLoading: false }))
    }
  }
}

/**
 * The order of the array is the order on paper. The model 'escdaruma' has its own QR method and
 * gets only the short address; the others get the full consultation text.
 */
function buildTestPage(settings: HelperSettings): string[] {
  const builder = new PrintBuilder(settings)
  // Taken once, so the date and the time on the page belong to the same moment.
  const now = dateLibrary()
  return [
    builder.reset(),
    buildStoreHeader(builder, settings),
    builder.centered('Teste de impressao', true),
    builder.centered(`Data: ${now.format('DD/MM/YYYY')}  Hora: ${now.format('HH:mm:ss')}`),
    builder.centered('Codigo de barras'),
    builder.barcode(SAMPLE_KEY.slice(0, 22)),
    builder.barcode(SAMPLE_KEY.slice(22)),
    builder.centered('QrCode'),
    settings.printer.model === 'escdaruma' ? builder.qrcodeDaruma(SAMPLE_PORTAL) : builder.qrcode(SAMPLE_CONSULTATION),
  ]
}

export function testCashDrawer(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const printer = getEditedPrinter(getState())
    const fail = (text: string) => dispatch(dialogShow({ title: 'Erro ao abrir a gaveta', text: escapeHtml(text) }))
    // Asked before the flag and the audit entry, so a drawer that cannot be opened leaves neither
    // behind.
    const reason = cashDrawerUnavailableReason(printer)
    if (reason) return fail(`Não foi possível abrir a gaveta: ${reason}.`)

    dispatch(updateSettingsScene({ cashDrawerTestLoading: true }))
    // Registered before the pulse, so an attempt that fails is registered too. It is not awaited,
    // so the drawer does not wait for it.
    void registerSuspiciousAction('open-cash-drawer', {
      source: 'printer-settings-test',
      drawerPin: printer.drawerPin || 'auto',
    })
    try {
      // Gets the edited printer as an argument, since the state passed along still holds the saved
      // one.
      await sendCashDrawerPulse(getState(), dispatch, printer)
    } catch (error) {
      fail(getErrorMessage(error))
    } finally {
      dispatch(updateSettingsScene({ cashDrawerTestLoading: false }))
    }
  }
}
