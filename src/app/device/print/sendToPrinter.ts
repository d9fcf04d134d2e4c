import { requestShell, ShellError } from '@/core'
import { escapeHtml, isDesktopShell, isIpv4Address, reportError, sanitizeUtf8, sleep } from '@/helper/Function'
import type { HelperSettings } from '@/type/HelperSettings'
import { runPrinterJob } from './printerQueue'

type PrinterSettings = HelperSettings['printer']

const ATTEMPTS = 5
const PAUSE_MS = 500

/** Failures that happen before a byte has gone out; anything later could print a second coupon. */
const RETRYABLE_NETWORK_CODES = ['ECONNREFUSED', 'EHOSTUNREACH', 'ENETUNREACH', 'ENOTFOUND', 'EAI_AGAIN']
const RETRYABLE_SPOOLER_MESSAGES = ['error on PrinterHandle', 'StartDocPrinterW error', 'StartPagePrinter error']

const PORT_NAME = /^(com|lpt)\d+$/i
const SHARE_PATH = /^\\\\([\w .$-]+)\\([\w .$-]+)$/

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

/** Hands finished print content to the printer; ends when the printer took it. */
export async function sendToPrinter(
  content: string,
  printer: PrinterSettings,
  addressOverride?: string | null,
): Promise<void> {
  const address = String(addressOverride ?? printer.address ?? '')
  const connection = isIpv4Address(address) ? 'network' : printer.connection
  if (!isDesktopShell()) return
  if (printer.model === 'inkjet') {
    printOnInkjet(content, address, Number(printer.fontSize) || 12)
    return
  }
  await runPrinterJob(`${connection} ${address.toLowerCase()}`, () => {
    switch (connection) {
      case 'localport':
        return sendToLocalPort(content, address)
      case 'network':
      case 'system':
        return sendWithRetries(content, connection, address)
      default:
        throw new Error(`Conexão de impressora não disponível neste computador: ${connection ?? 'nenhuma'}.`)
    }
  })
}

/** COM and LPT ports and printer shares; no other device may be written to. */
export function isPrinterPort(name: string): boolean {
  const path = name.replaceAll('/', '\\')
  const share = SHARE_PATH.exec(path)
  return PORT_NAME.test(path) || (share !== null && (share[1] !== '.' || PORT_NAME.test(share[2])))
}

/** A slow port is not waited for; a copy that has failed by the end of the pause is a failed print. */
async function sendToLocalPort(content: string, address: string): Promise<void> {
  if (!isPrinterPort(address)) throw new Error(`Porta de impressora inválida: ${address}`)
  let finished = false
  const copy = requestShell('print_raw', { connection: 'localport', address, bytes: content }).finally(() => {
    finished = true
  })
  await Promise.race([copy, sleep(PAUSE_MS)])
  if (finished) return sleep(PAUSE_MS)
  copy.catch(error => reportError('low', 'terminal-printer', messageOf(error)))
}

async function sendWithRetries(content: string, connection: 'network' | 'system', address: string): Promise<void> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      await requestShell('print_raw', { connection, address, bytes: content })
      // Printers lose the start of a job that follows too closely.
      await sleep(PAUSE_MS)
      return
    } catch (error) {
      const willRetry = attempt < ATTEMPTS && isRetryable(connection, error)
      const next = willRetry ? 'vai tentar de novo' : 'sem nova tentativa'
      const message = messageOf(error)
      console.warn(`Erro ao imprimir na impressora ${address}: ${message} (Tentativa ${attempt} de ${ATTEMPTS})`)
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

function isRetryable(connection: 'network' | 'system', error: unknown): boolean {
  return connection === 'network'
    ? error instanceof ShellError && RETRYABLE_NETWORK_CODES.includes(error.code ?? '')
    : RETRYABLE_SPOOLER_MESSAGES.some(start => messageOf(error).startsWith(start))
}

/** The page of an inkjet printer is slow: nobody waits for it, its failure is reported. */
function printOnInkjet(content: string, printer: string, fontSize: number): void {
  const text = escapeHtml(sanitizeUtf8(content))
  const html = `<!doctype html><meta charset="utf-8"><pre style="font: ${fontSize}pt monospace; margin: 0">${text}</pre>`
  requestShell('print_page', { printer, html }).catch(error => {
    console.error('Erro:', error)
    reportError('low', 'terminal-printer', messageOf(error))
  })
}
