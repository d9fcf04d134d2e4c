import { createRoot } from 'react-dom/client'
import { openKeyRoad } from '@/core/keyboard/keyRoad'
import { askPermission } from '@/core/permission/askPermission'
import { createAppStore } from '@/core/store'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { onUnhandledRejection, onWindowError } from '@/helper/Function/report/uncaughtErrors'
import { publishSaleActions } from '@/sale/engine/state/publishSaleActions'
import { createSaleMiddleware } from '@/sale/engine/state/saleMiddleware'
import { tellLostTexts } from '@/sale/item/tellLostTexts'
import { filterConsoleErrors } from './filterConsoleErrors'
import { hideOrphanBackdrops } from './hideOrphanBackdrops'
import { installTextHelpers } from './installTextHelpers'
import { publishFunctions } from './publishFunctions'
import { Root } from './Root'
import { silenceBrowser } from './silenceBrowser'
import { writeWindowTitle } from './WindowTitle'

declare global {
  interface Window {
    /** For code outside the store. */
    askPermission?: (...request: Parameters<typeof askPermission>) => void
  }
}

/** What happens between the loaded page and the first scene, in this order. */
export function startApplication() {
  installTextHelpers()
  publishFunctions()
  void writeWindowTitle()
  window.setInterval(hideOrphanBackdrops, 1000)
  filterConsoleErrors()
  silenceBrowser()
  const store = createAppStore([createSaleMiddleware()])
  publishSaleActions(store.dispatch)
  window.addEventListener('error', onWindowError)
  window.addEventListener('unhandledrejection', onUnhandledRejection)
  writeNativeLog('event=app_start')
  window.askPermission = (...request) => store.dispatch(askPermission(...request))
  openKeyRoad(store, texts => store.dispatch(tellLostTexts(texts)))

  const element = document.getElementById('root')
  if (element) createRoot(element).render(<Root store={store} />)
}
