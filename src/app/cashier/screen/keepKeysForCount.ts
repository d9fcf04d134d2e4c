import { openSaleGate, REST_MS } from '@/core/keyboard/keyRoad'
import { hasDialogWithButtons } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getCurrentRoute } from '@/helper/Function/screen'
import { sleep } from '@/helper/Function/sleep'
import { pressAgain } from '@/sale/input/pressAgain'
import { untilDrawn } from '@/sale/input/saleGate'
import { tellLostText } from '@/sale/item/tellLostText'

const PATIENCE_MS = 2000
const POLL_MS = 10

/** One gate from the menu to the rows, though the scene asks for it again. */
const gate = { isOpen: false }

/**
 * The drawer's amount is typed right behind the key that leads to its rows, and waits until they are there. Where they do
 * not come, or a question does, the operator hears that it did not count. `isClosing` begins before the scene is shown.
 */
export function keepKeysForCount(isClosing = false): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    if (gate.isOpen) return
    gate.isOpen = true
    const openedAt = performance.now()
    const start = getCurrentRoute()
    const kept: KeyboardEvent[] = []
    let isPressing = false
    const closeGate = openSaleGate(event => {
      if (!isPressing && !event.repeat) kept.push(event)
      return !isPressing
    })
    const isThere = () => {
      const { loading, cashierOpened } = getState().SceneCashierOpenClose
      return !loading && (cashierOpened || !isClosing)
    }
    const isAsked = () => hasDialogWithButtons(getState())
    // A hand that types on has not seen the question, and its 2 would press the second button.
    const isAskedAtRest = () => isAsked() && performance.now() - (kept.at(-1)?.timeStamp ?? openedAt) > REST_MS
    // A quick touch on the question may lead to the orders instead: what is typed there is for no drawer.
    const isElsewhere = () => ![start, 'CashierOpenClose'].includes(getCurrentRoute())
    do await sleep(POLL_MS)
    while (!isThere() && !isAskedAtRest() && !isElsewhere() && performance.now() - openedAt < PATIENCE_MS)

    const isLost = !isThere() || isAsked()
    // More may come while these are pressed.
    for (const event of isLost ? [] : kept) {
      await untilDrawn()
      isPressing = true
      pressAgain(event)
      isPressing = false
    }
    closeGate()
    gate.isOpen = false
    if (isLost && kept.some(({ key }) => key.length === 1)) tellLostText()
  }
}
