import { createRoot } from 'react-dom/client'
import { onUnhandledRejection, onWindowError, publishFunctions, writeNativeLog } from '@/helper/Function'
import { createSaleMiddleware, publishSaleActions } from '@/sale'
import { openKeyRoad } from '../keyboard/keyRoad'
import { askPermission } from '../permission/askPermission'
import { createAppStore } from '../store'
import { filterConsoleErrors } from './filterConsoleErrors'
import { hideOrphanBackdrops } from './hideOrphanBackdrops'
import { installTextHelpers } from './installTextHelpers'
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
  openKeyRoad(store)

  const element = document.getElementById('root')
  if (element) createRoot(element).render(<Root store={store} />)
}
