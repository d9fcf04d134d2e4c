/*
 * Prints the same page four times at once through a real browser and looks into the PDF files that
 * reach a fake lp. A sheet without its font or image would mean that it was printed before the
 * page was complete.
 */
import { mkdirSync, readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { findBrowser } from '../host/findBrowser'
import { createTestEnvironment, IS_UNIX, installProgram } from '../testing/createTestEnvironment'
import { printPage } from './printPage'

const RED_DOT = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

/** A spooler that keeps the sheets it is given. */
function installSpooler(): () => string[] {
  const environment = createTestEnvironment()
  const sheets = path.join(environment.productFolder, 'sheets')
  mkdirSync(sheets)
  // The empty loop leaves the last argument in $file, which is where printPage puts the PDF;
  // mktemp gives each sheet a name of its own, so that simultaneous jobs do not overwrite each
  // other.
  installProgram(environment, 'lp', `for file; do :; done\ncp "$file" "$(mktemp "${sheets}/XXXXXX")"`)
  // The fake's folder comes first, so its lp is found before the system's.
  vi.stubEnv('PATH', `${environment.systemRoot}:${process.env.PATH}`)
  return () => readdirSync(sheets).map(name => readFileSync(path.join(sheets, name), 'latin1'))
}

test.skipIf(!IS_UNIX)(
  'every sheet has its text and its image, though several are printed at once',
  async () => {
    const browser = findBrowser(undefined) ?? ''
    const readSheets = installSpooler()
    const html = `<!doctype html><meta charset="utf-8"><p>Venda nº 1</p><img src="data:image/png;base64,${RED_DOT}">`
    await Promise.all(Array.from({ length: 4 }, () => printPage(browser, '', html)))
    expect(readSheets().map(sheet => [sheet.includes('/Font'), sheet.includes('/Image')])).toEqual(
      Array.from({ length: 4 }, () => [true, true]),
    )
  },
  120_000,
)
