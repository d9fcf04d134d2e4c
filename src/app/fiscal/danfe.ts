import { requestShell } from '@/core/shell'
import { isDesktopShell } from '@/helper/Function/platform'
import { sendEmail } from '@/helper/Function/sendEmail'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import type { DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { renderDanfe } from './renderDanfe'

/** Only a desktop has a printer for the sheet of an NF-e; elsewhere its coupon is printed like any other. */
export function isDanfePrinted({ fiscal }: Pick<HelperSettings, 'fiscal'>): boolean {
  return fiscal.printDanfe55 && isDesktopShell()
}

/** The document has a sheet to print or to send: an NF-e in contingency has no XML yet, and a cancelled one is worth nothing. */
export function hasDanfe({ model, sale_xml, status }: DocumentRecord): boolean {
  return model === '55' && Boolean(sale_xml) && status !== 'cancelled'
}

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
