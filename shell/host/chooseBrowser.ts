import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { Environment } from '../environment'
import { getMessage } from '../file/log'
import { retryWhileLockedSync } from '../file/retryWhileLocked'
import { writeFileWholeSync } from '../file/writeFileWhole'
import { findBrowser, listBrowsers } from './findBrowser'

const CHOICE_FILE = 'browser.txt'

/**
 * The browser that opens this terminal's profile: the configured one, else the one that opened it before. Edge and
 * Chrome number their versions and formats apart, so neither is ever chosen for a profile that the other wrote.
 */
export function chooseBrowser(
  { profileFolder, log }: Environment,
  configured: string | null,
  installed = listBrowsers(),
): string {
  const file = path.join(profileFolder, CHOICE_FILE)
  const last = existsSync(file) ? retryWhileLockedSync(() => readFileSync(file, 'utf8')).trim() : ''
  const browser = configured ? findBrowser(configured) : findSuccessor(last, installed)
  if (!browser) {
    const missing = configured || last
    throw new Error(
      missing
        ? `O navegador deste caixa não foi encontrado: ${missing}. Instale-o de novo.`
        : 'Nenhum navegador foi encontrado. Instale o Google Chrome ou o Microsoft Edge.',
    )
  }
  try {
    if (browser !== last) writeFileWholeSync(file, browser)
  } catch (error) {
    log.warn('A escolha do navegador não foi gravada:', getMessage(error))
  }
  return browser
}

/** A browser that was installed again may stand in another folder. */
function findSuccessor(last: string, installed: string[]): string | undefined {
  if (!last) return installed[0]
  return findBrowser(last) ?? installed.find(browser => isEdge(browser) === isEdge(last))
}

function isEdge(browser: string): boolean {
  return /edge/i.test(path.basename(browser))
}
