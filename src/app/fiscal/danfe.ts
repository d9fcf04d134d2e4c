import { requestShell } from '@/core/shell'
import { sendEmail } from '@/helper/Function/sendEmail'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { renderDanfe } from './renderDanfe'

/** Prints the sheet of an NF-e on the inkjet of the settings, else on the system's default: never on the coupon printer. */
export async function printDanfe(xml: string, key: string): Promise<void> {
  const { printer } = getLocalSettings()
  await requestShell('print_page', {
    printer: printer?.model === 'inkjet' ? String(printer.address ?? '') : '',
    html: renderDanfe(xml, key),
  })
}

export async function emailDanfe(recipient: string, xml: string, key: string): Promise<void> {
  await sendEmail({ recipient, subject: 'Sua nota fiscal eletrônica', body: renderDanfe(xml, key) })
}
