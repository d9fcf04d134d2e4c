/*
 * Routes a printout to the native plugin that fits the connection: Bluetooth, network, or the
 * terminal's built-in printer, where the address names the device instead of a place. Plugin
 * failures reach the caller, and an unknown connection or device is an error, so nothing is
 * dropped in silence. The Elgin path alone keeps state between printouts.
 */
import { getNativePlugin } from '@/device/native/getNativePlugin'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { BARCODE_MARKER, QRCODE_MARKER } from './PrintBuilder'
import type { PrinterTarget } from './sendToPrinter'

const NETWORK_PORT = 9100

/** Printouts of an Android terminal: through the plugins, which draw the marker lines of codes themselves. */
export async function printOnAndroid(content: string, { connection, address }: PrinterTarget): Promise<void> {
  switch (connection) {
    case 'bluetooth':
      await getNativePlugin('ThermalPrinter').printBluetooth(address, content)
      return
    case 'network':
      await getNativePlugin('ThermalPrinter').printTcp(address, NETWORK_PORT, content)
      return
    case 'manufacturer':
      // Device names are matched in lower case, so a setting of "GPOS" finds its case.
      await printOnBuiltInPrinter(content, address.toLowerCase())
      return
    default:
      throw new Error('Configuração de impressora Android inválida.')
  }
}

async function printOnBuiltInPrinter(content: string, device: string): Promise<unknown> {
  switch (device) {
    case 'clover':
      return getNativePlugin('SiTefClover').printText({ text: content })
    case 'gpos':
      return getNativePlugin('GertecGPOS').printEscPos(content)
    case 'gs300':
      return getNativePlugin('GertecGS300').printEscPos(content)
    case 'sk210':
      return getNativePlugin('GertecSK210').printEscPos(content, readColumns())
    case 'sunmi':
      return getNativePlugin('Sunmi').printEscPos(content)
    case 'm8':
    case 'm10':
    case 'm11':
      return printOnElgin(content)
    default:
      throw new Error('Configuração de impressora Android inválida.')
  }
}

function readColumns(): number {
  const columns = Number(getLocalSettings().printer?.columns)
  // Written as a negation to catch NaN as well: missing columns become NaN, which a test for less
  // than 1 would let through.
  if (!(columns >= 1)) throw new Error('Configuração de colunas da impressora inválida')
  return columns
}

/** The printer wakes up with an empty text: once in a run, and again after a failure. */
let isElginAwake = false

async function printOnElgin(content: string): Promise<void> {
  const printer = getNativePlugin('ElginM10')
  try {
    if (!isElginAwake) await printer.DirectIO('')
    // Set only once the empty text has gone through, so a failed wake-up is tried again with the
    // next printout.
    isElginAwake = true
    const hasCodes = content.includes(QRCODE_MARKER) || content.includes(BARCODE_MARKER)
    // Marker lines need the hybrid call; content without them goes out directly.
    await (hasCodes ? printer.printHybrid(content) : printer.DirectIO(content))
  } catch (error) {
    isElginAwake = false
    throw error
  }
}
