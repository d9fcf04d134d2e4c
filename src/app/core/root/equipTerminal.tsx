import type { Middleware } from '@reduxjs/toolkit'
import { createRoot } from 'react-dom/client'
import { takeKeys } from '@/core/keyboard/keyRoad'
import { askPermission } from '@/core/permission/askPermission'
import type { AppState, AppStore } from '@/core/store'
import { closeLeftPixCharges } from '@/payment/entry/watchPixCharge'
import { publishSaleActions } from '@/sale/engine/state/publishSaleActions'
import { createSaleMiddleware } from '@/sale/engine/state/saleMiddleware'
import { watchEarlyAnswers } from '@/sale/input/earlyAnswers'
import { refuseStrayScan } from '@/sale/input/strayScan'
import { tellLostText } from '@/sale/item/tellLostText'
import { publishFunctions } from './publishFunctions'
import { Root } from './Root'

declare global {
  interface Window {
    /** For code outside the store. */
    askPermission?: (...request: Parameters<typeof askPermission>) => void
  }
}

export interface Equipment {
  tellLost: () => void
}

/**
 * Makes a started application a point of sale, and draws its scenes from the first route on. This half of the program is
 * loaded while the logo stands.
 */
export function equipTerminal(
  store: AppStore,
  follow: (middleware: Middleware<object, AppState>) => void,
  firstRoute: string,
): Equipment {
  follow(createSaleMiddleware())
  publishFunctions()
  publishSaleActions(store.dispatch)
  window.askPermission = (...request) => store.dispatch(askPermission(...request))
  void store.dispatch(closeLeftPixCharges())
  takeKeys('gate', (_event, note) => store.dispatch(refuseStrayScan(note)))
  takeKeys('gate', watchEarlyAnswers())
  const element = document.getElementById('root')
  if (element) createRoot(element).render(<Root {...{ store, firstRoute }} />)
  return { tellLost: tellLostText }
}
