import { requestShell } from '@/core/shell'
import { isDesktopShell } from '@/helper/Function/platform'
import { sendEmail } from '@/helper/Function/sendEmail'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import type { HelperSettings } from '@/type/HelperSettings'
import { renderDanfe } from './renderDanfe'

/** Only a desktop has a printer for the sheet of an NF-e; elsewhere its coupon is printed like any other. */
export function isDanfePrinted({ fiscal }: Pick<HelperSettings, 'fiscal'>): boolean {
  return fiscal.printDanfe55 && isDesktopShell()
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
