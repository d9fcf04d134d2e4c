import { createDynamicMiddleware } from '@reduxjs/toolkit'
import { appHistory } from '@/core/history'
import { openKeyRoad } from '@/core/keyboard/keyRoad'
import { createAppStore } from '@/core/store'
import { beginOpeningDatabase } from '@/helper/Database/openDatabase'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { onUnhandledRejection, onWindowError } from '@/helper/Function/report/uncaughtErrors'
import { sleep } from '@/helper/Function/sleep'
import { bootSequence } from '@/login/bootSequence'
import { drawLogo } from '@/login/drawLogo'
import type { equipTerminal } from './equipTerminal'
import { filterConsoleErrors } from './filterConsoleErrors'
import { hideOrphanBackdrops } from './hideOrphanBackdrops'
import { installTextHelpers } from './installTextHelpers'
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
  const firstRoute = appHistory.location === '/' ? '/Splash' : appHistory.location
  const { equipment, loadEquipment } = prepareEquipment(store, addMiddleware, firstRoute)
  openKeyRoad(store, async () => (await equipment).tellLost())

  // After a reload another scene may stand here, and leads to the logo itself.
  if (appHistory.location !== '/') return loadEquipment()
  appHistory.replace(firstRoute)
  window.setTimeout(loadEquipment, LONG_START_MS)
  void store.dispatch(bootSequence(loadEquipment))
  drawLogo(store.getState())
}

/** Loaded beside the first steps it would hold them up; but a long step must not keep support from the terminal. */
function prepareEquipment(...target: Parameters<typeof equipTerminal>) {
  let loadEquipment = () => {}
  const isWanted = new Promise<void>(resolve => {
    loadEquipment = resolve
  })
  const equipment = isWanted.then(async () => {
    await sleep(0) // The logo's pause begins first.
    return (await import('./equipTerminal')).equipTerminal(...target)
  })
  return { equipment, loadEquipment }
}
