import { openSaleGate, REST_MS } from '@/core/keyboard/keyRoad'
import { SCAN_INTER_KEY_MS } from '@/core/keyboard/scanDetector'
import { hasDialogWithButtons } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'
import { pressAgain } from '@/sale/input/pressAgain'
import { tellLostText } from '@/sale/item/tellLostText'

const PATIENCE_MS = 2000
const POLL_MS = 10

/** One gate from the menu to the rows, though the scene asks for it again. */
const gate = { isOpen: false }

const isCountDrawn = ({ SceneCashierOpenClose }: AppState) =>
  !SceneCashierOpenClose.loading && document.querySelector('.amounts') !== null

/**
 * The drawer's amount is typed right behind the key that leads to its rows, and waits until they are there. Where they do
 * not come, or a question does, the operator hears that it did not count.
 */
export function keepKeysForCount(): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    if (gate.isOpen) return
    gate.isOpen = true
    const openedAt = performance.now()
    const kept: KeyboardEvent[] = []
    let isPressing = false
    const closeGate = openSaleGate(event => {
      if (!isPressing && !event.repeat) kept.push(event)
      return !isPressing
    })
    const isAsked = () => hasDialogWithButtons(getState())
    // A hand that types on has not seen the question, and does not answer it.
    const isAskedAtRest = () => isAsked() && performance.now() - (kept.at(-1)?.timeStamp ?? openedAt) > REST_MS
    do await sleep(POLL_MS)
    while (!isCountDrawn(getState()) && !isAskedAtRest() && performance.now() - openedAt < PATIENCE_MS)

    const isLost = !isCountDrawn(getState()) || isAsked()
    // More may come while these are pressed.
    for (const event of isLost ? [] : kept) {
      isPressing = true
      pressAgain(event)
      isPressing = false
      await sleep(SCAN_INTER_KEY_MS)
    }
    closeGate()
    gate.isOpen = false
    if (isLost && kept.some(({ key }) => key.length === 1)) tellLostText()
  }
}
