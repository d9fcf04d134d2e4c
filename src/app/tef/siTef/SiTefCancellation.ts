import { takeKeys } from '@/core/keyboard/keyRoad'
import type { AppDispatch } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** That of the function which the operator sees running. */
let current: SiTefCancellation | null = null

export function interruptSiTefTransaction(): void {
  current?.requestInteractiveCancel()
}

/** The operator's wish to give up one function: a Pix at any time, a card only while the library waits. */
export class SiTefCancellation {
  cancelRequested = false
  #canCancel = false

  constructor(
    readonly isPix: boolean,
    private readonly closePrompt: () => void,
  ) {
    this.#canCancel = isPix
  }

  /** Hears the cancel key, under the veil too; answers how to stop. */
  listen(dispatch: AppDispatch): () => void {
    current = this
    if (this.isPix) dispatch(updateSaleReducer({ tefCancelableWaiting: true }))
    const stopKeys = takeKeys(
      'gate',
      (event, { actions }) => (event.key === 'Escape' || actions.includes('CANCEL')) && this.requestInteractiveCancel(),
    )
    return () => {
      stopKeys()
      if (current === this) current = null
      if (this.isPix) dispatch(updateSaleReducer({ tefCancelableWaiting: false }))
    }
  }

  /** Answers whether the wish was taken. */
  requestInteractiveCancel(): boolean {
    if (!this.#canCancel) return false
    this.cancelRequested = true
    if (this.isPix) this.closePrompt()
    return true
  }

  /** For a card, the wish lives only from one wait of the library to the next. */
  noteCommand(isWait: boolean): void {
    if (this.isPix) return
    this.#canCancel = isWait
    this.cancelRequested &&= isWait
  }

  /** What the next step tells the library. */
  get continua(): '0' | '1' | '-1' {
    if (!this.cancelRequested) return '0'
    return this.isPix ? '-1' : '1'
  }
}
