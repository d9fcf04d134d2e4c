import type { Middleware } from '@reduxjs/toolkit'
import type { ComponentType } from 'react'
import type { TypedText } from '@/core/keyboard/watchHand'
import { askPermission } from '@/core/permission/askPermission'
import type { AppState, AppStore } from '@/core/store'
import { closeLeftPixCharges } from '@/payment/entry/watchPixCharge'
import { publishSaleActions } from '@/sale/engine/state/publishSaleActions'
import { createSaleMiddleware } from '@/sale/engine/state/saleMiddleware'
import { tellLostTexts } from '@/sale/item/tellLostTexts'
import { publishFunctions } from './publishFunctions'
import { TerminalParts } from './TerminalParts'

declare global {
  interface Window {
    /** For code outside the store. */
    askPermission?: (...request: Parameters<typeof askPermission>) => void
  }
}

export interface Equipment {
  TerminalParts: ComponentType
  tellLost: (texts: readonly TypedText[]) => void
}

/** Makes a started application a point of sale. This half of the program is loaded while the logo stands. */
export function equipTerminal(store: AppStore, follow: (middleware: Middleware<object, AppState>) => void): Equipment {
  follow(createSaleMiddleware())
  publishFunctions()
  publishSaleActions(store.dispatch)
  window.askPermission = (...request) => store.dispatch(askPermission(...request))
  void store.dispatch(closeLeftPixCharges())
  return { TerminalParts, tellLost: texts => store.dispatch(tellLostTexts(texts)) }
}
