import { execFile } from 'node:child_process'
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import type { DevTools } from '../host/devTools'
import { type OpenBrowser, openBrowser } from '../host/openBrowser'
import { enumerateHardware } from './enumerateHardware'
import { findSystemPrinter } from './findSystemPrinter'

const LIMIT_MS = 60_000
const LISTING_LIMIT_MS = 20_000
/** The address of the page that is printed. No server has it: `showPage` answers it. */
const PAGE_ADDRESS = 'https://papel.invalid/'
const OUT_OF_SIGHT = ['--kiosk-printing', '--window-position=-32000,-32000', '--window-size=100,100']

/**
 * Prints a page of HTML on a printer of the system, its own choice when none is named, without a question. A browser of
 * its own does it, out of sight, so that the checkout's window never waits for a printer.
 */
export async function printPage(browser: string, printer: string, html: string): Promise<void> {
  // Elsewhere the spooler itself refuses a name that it does not know.
  const isChosenInBrowser = process.platform === 'win32' && printer !== ''
  const listed = isChosenInBrowser && findSystemPrinter(printer, await enumerateHardware('printers', LISTING_LIMIT_MS))
  const folder = mkdtempSync(path.join(tmpdir(), 'quenvar-print-'))
  try {
    if (listed) choosePrinter(folder, listed)
    await printFrom(folder, browser, printer, html)
  } finally {
    await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

async function printFrom(folder: string, browser: string, printer: string, html: string): Promise<void> {
  const options = {
    browser,
    profileFolder: folder,
    crashFolder: path.join(folder, 'crashes'),
    title: 'Impressão',
    switches: process.platform === 'win32' ? OUT_OF_SIGHT : ['--headless=new'],
  }
  const opened = await openBrowser(options, () => {})
  const { child, devTools, ended, sendToPage } = opened
  const tooLate = setTimeout(() => child.kill('SIGKILL'), LIMIT_MS)
  try {
    await showPage(opened, html)
    if (process.platform === 'win32') await sendToPage('Runtime.evaluate', { expression: 'print()' })
    else await printSheets(folder, printer, sendToPage)
    await devTools.send('Browser.close')
  } finally {
    clearTimeout(tooLate)
    child.kill()
    await ended
  }
}

/**
 * Ends when the whole page is there, its images too. The browser may still be loading the page that it was opened with,
 * and gives that up only to go to another address: it would replace a text that was merely written into its window.
 */
async function showPage({ devTools, ended, sendToPage }: OpenBrowser, html: string): Promise<void> {
  const body = Buffer.from(html).toString('base64')
  const responseHeaders = [{ name: 'Content-Type', value: 'text/html; charset=utf-8' }]
  devTools.on<{ requestId: string }>('Fetch.requestPaused', ({ requestId }) =>
    sendToPage('Fetch.fulfillRequest', { requestId, responseCode: 200, responseHeaders, body }),
  )
  const loaded = new Promise(resolve => {
    devTools.on<{ frame: { url: string } }>('Page.frameNavigated', ({ frame }) => {
      if (frame.url === PAGE_ADDRESS) devTools.on('Page.loadEventFired', resolve)
    })
  })
  await sendToPage('Page.enable')
  await sendToPage('Fetch.enable', { patterns: [{ urlPattern: PAGE_ADDRESS }] })
  // Nothing of an invoice's text may run.
  await sendToPage('Emulation.setScriptExecutionDisabled', { value: true })
  await sendToPage('Page.navigate', { url: PAGE_ADDRESS })
  // A browser that has ended says so at the next command.
  await Promise.race([loaded, ended])
}

/** Prints the page as a PDF file, which every spooler but that of Windows takes. */
async function printSheets(folder: string, printer: string, sendToPage: DevTools['send']): Promise<void> {
  const { data } = await sendToPage<{ data: string }>('Page.printToPDF', { preferCSSPageSize: true })
  const file = path.join(folder, 'page.pdf')
  await writeFile(file, data, 'base64')
  await new Promise<void>((resolve, reject) => {
    execFile('lp', [...(printer ? ['-d', printer] : []), '-s', '--', file], (error, _output, text) =>
      error ? reject(new Error(text.trim() || error.message)) : resolve(),
    )
  })
}

/** The browser prints without a question on the printer it used last. */
function choosePrinter(folder: string, printer: string): void {
  const destination = { id: printer, origin: 'local', account: '' }
  const appState = JSON.stringify({ version: 2, recentDestinations: [destination], isHeaderFooterEnabled: false })
  mkdirSync(path.join(folder, 'Default'), { recursive: true })
  writeFileSync(
    path.join(folder, 'Default', 'Preferences'),
    JSON.stringify({ printing: { print_preview_sticky_settings: { appState } } }),
  )
}
