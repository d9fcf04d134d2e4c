import { isIpv4Address } from '@/helper/Function/identifiers'
import { isAndroid, isDesktopShell } from '@/helper/Function/platform'
import type { HelperSettings } from '@/type/HelperSettings'
import { printOnAndroid } from './printOnAndroid'
import { printOnDesktop, printOnInkjet } from './printOnDesktop'

/** Where a printout goes. */
export interface PrinterTarget {
  connection: HelperSettings['printer']['connection']
  address: string
}

/** Hands finished print content to the printer; ends when the printer took it. In a plain browser nothing prints. */
export async function sendToPrinter(
  content: string,
  printer: HelperSettings['printer'],
  addressOverride?: string | null,
): Promise<void> {
  const address = String(addressOverride || printer.address || '')
  // Whatever else the settings say: an IP address is a printer in the network.
  const connection = isIpv4Address(address) ? 'network' : printer.connection
  if (isDesktopShell() && printer.model === 'inkjet') {
    void printOnInkjet(content, address, Number(printer.fontSize) || 12)
  } else if (isDesktopShell()) {
    await printOnDesktop(content, { connection, address })
  } else if (isAndroid() && printer.model !== 'inkjet') {
    await printOnAndroid(content, { connection, address })
  }
}
