import { requestShell, ShellError } from '@/core/shell'
import { getErrorMessage } from '@/helper/Function/errors'
import { generateQrCodeImage } from '@/helper/Function/generateQrCodeImage'
import { renderCode128 } from '@/helper/Function/renderCode128'
import { reportError } from '@/helper/Function/report/reportError'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml, sanitizeUtf8 } from '@/helper/Function/text'
import { BARCODE_MARKER, QRCODE_MARKER } from './PrintBuilder'
import type { PrinterTarget } from './sendToPrinter'

const ATTEMPTS = 5
const PAUSE_MS = 500

/** Failures that happen before a byte has gone out; anything later could print a second coupon. */
const RETRYABLE_NETWORK_CODES = ['ECONNREFUSED', 'EHOSTUNREACH', 'ENETUNREACH', 'ENOTFOUND', 'EAI_AGAIN']
const RETRYABLE_SPOOLER_MESSAGES = ['error on PrinterHandle', 'StartDocPrinterW error', 'StartPagePrinter error']

const PORT_NAME = /^(com|lpt)\d+$/i
const SHARE_PATH = /^\\\\([\p{L}\p{N}_ .$-]+)\\([\p{L}\p{N}_ .$-]+)$/u

/** Printouts of a computer at the counter: through its ports, its network or the system's own printers. */
export function printOnDesktop(content: string, target: PrinterTarget): Promise<void> {
  return target.connection === 'localport' ? printOnPort(content, target.address) : printWithRetries(content, target)
}

/** COM and LPT ports and printer shares; no other device may be written to. */
export function isPrinterPort(name: string): boolean {
  const path = name.replaceAll('/', '\\')
  const share = SHARE_PATH.exec(path)
  return PORT_NAME.test(path) || (share !== null && (share[1] !== '.' || PORT_NAME.test(share[2])))
}

/** A slow port is not waited for; a copy that has failed by the end of the pause is a failed print. */
async function printOnPort(content: string, address: string): Promise<void> {
  if (!isPrinterPort(address)) throw new Error(`Porta de impressora inválida: ${address}`)
  let failure: unknown = null
  requestShell('print_raw', { connection: 'localport', address, bytes: content }).catch(error => {
    failure = error
  })
  await sleep(PAUSE_MS)
  if (failure) throw failure
}

async function printWithRetries(content: string, { connection, address }: PrinterTarget): Promise<void> {
  // Whatever is neither port nor network can only be a printer that the system knows.
  const channel = connection === 'network' ? 'network' : 'system'
  for (let attempt = 1; ; attempt += 1) {
    try {
      await requestShell('print_raw', { connection: channel, address, bytes: content })
      // Printers lose the start of a job that follows too closely.
      await sleep(PAUSE_MS)
      return
    } catch (error) {
      const willRetry = attempt < ATTEMPTS && isRetryable(connection, error)
      const next = willRetry ? 'vai tentar de novo' : 'sem nova tentativa'
      const message = getErrorMessage(error)
      reportError(
        'low',
        'terminal-printer',
        `Falha ao enviar para a impressora (${connection} ${address}), tentativa ${attempt} de ${ATTEMPTS}, ${next}: ${message}`,
      )
      if (!willRetry) throw error
      await sleep(PAUSE_MS)
    }
  }
}

function isRetryable(connection: PrinterTarget['connection'], error: unknown): boolean {
  if (connection === 'network') return error instanceof ShellError && RETRYABLE_NETWORK_CODES.includes(error.code ?? '')
  return connection === 'system' && RETRYABLE_SPOOLER_MESSAGES.some(start => getErrorMessage(error).startsWith(start))
}

/** The only drawings of a page are its barcodes. */
const INKJET_STYLE = 'svg { width: 60mm; height: 12mm }'

/** Prints a page of text, its codes drawn. Never rejects: nobody waits for so slow a printer. */
export async function printOnInkjet(content: string, printer: string, fontSize: number): Promise<void> {
  try {
    const lines = await Promise.all(sanitizeUtf8(content).split('\n').map(renderInkjetLine))
    const html = `<!doctype html><meta charset="utf-8"><style>${INKJET_STYLE}</style><pre style="font: ${fontSize}pt monospace; margin: 0">${lines.join('\n')}</pre>`
    await requestShell('print_page', { printer, html })
  } catch (error) {
    console.error('Erro:', error)
  }
}

async function renderInkjetLine(line: string): Promise<string> {
  const after = (marker: string) => (line.startsWith(marker) ? line.slice(marker.length) : null)
  const qrCode = after(QRCODE_MARKER)
  if (qrCode) return `<img src="${await generateQrCodeImage(qrCode)}" style="width: 35mm">`
  // The asterisks belong to another kind of barcode: a scanner would read them as text here.
  const barcode = after(BARCODE_MARKER)?.replace(/^\*|\*$/g, '')
  return barcode ? renderCode128(barcode) : escapeHtml(line)
}
