import { createDynamicMiddleware } from '@reduxjs/toolkit'
import { createRoot } from 'react-dom/client'
import { appHistory } from '@/core/history'
import { openKeyRoad } from '@/core/keyboard/keyRoad'
import { createAppStore } from '@/core/store'
import { beginOpeningDatabase } from '@/helper/Database/openDatabase'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { onUnhandledRejection, onWindowError } from '@/helper/Function/report/uncaughtErrors'
import { sleep } from '@/helper/Function/sleep'
import type { equipTerminal } from './equipTerminal'
import { filterConsoleErrors } from './filterConsoleErrors'
import { hideOrphanBackdrops } from './hideOrphanBackdrops'
import { installTextHelpers } from './installTextHelpers'
import { Root } from './Root'
import { silenceBrowser } from './silenceBrowser'
import { writeWindowTitle } from './WindowTitle'

const LONG_START_MS = 2000

/** What happens between the loaded page and the first scene, in this order. */
export function startApplication() {
  beginOpeningDatabase()
  installTextHelpers()
  void writeWindowTitle()
  window.setInterval(hideOrphanBackdrops, 1000)
  filterConsoleErrors()
  silenceBrowser()
  const { middleware, addMiddleware } = createDynamicMiddleware()
  const store = createAppStore([middleware])
  window.addEventListener('error', onWindowError)
  window.addEventListener('unhandledrejection', onUnhandledRejection)
  writeNativeLog('event=app_start')
  const { equipment, loadEquipment } = prepareEquipment(store, addMiddleware)
  openKeyRoad(store, async texts => (await equipment).tellLost(texts))

  // Before anything is drawn: the first picture is the logo.
  if (appHistory.location === '/') appHistory.replace('/Splash')
  const element = document.getElementById('root')
  if (element) createRoot(element).render(<Root store={store} equipment={equipment} onSettled={loadEquipment} />)
}

/** Loaded beside the first steps it would hold them up; but a long step must not keep support from the terminal. */
function prepareEquipment(...target: Parameters<typeof equipTerminal>) {
  let loadEquipment = () => {}
  const isWanted = new Promise<void>(resolve => {
    loadEquipment = resolve
  })
  // After a reload another scene may stand here, and waits for it.
  window.setTimeout(loadEquipment, appHistory.location === '/' ? LONG_START_MS : 0)
  const equipment = isWanted.then(async () => {
    await sleep(0) // The logo's pause begins first.
    return (await import('./equipTerminal')).equipTerminal(...target)
  })
  return { equipment, loadEquipment }
}
