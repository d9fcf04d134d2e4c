import { requestShell } from '@/core/shell'
import { sendEmail } from '@/helper/Function/sendEmail'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { renderDanfe } from './renderDanfe'

/** Prints the sheet of an NF-e on the system printer of the settings, else on the system's own choice. */
export async function printDanfe(xml: string, key: string): Promise<void> {
  const { printer } = getLocalSettings()
  const isSystemPrinter = printer?.connection === 'system' || printer?.model === 'inkjet'
  await requestShell('print_page', {
    printer: isSystemPrinter ? String(printer?.address ?? '') : '',
    html: renderDanfe(xml, key),
  })
}

export async function emailDanfe(recipient: string, xml: string, key: string): Promise<void> {
  await sendEmail({ recipient, subject: 'Sua nota fiscal eletrônica', body: renderDanfe(xml, key) })
}
