import type { AppDispatch } from '@/core/store'
import { offerToEndWait } from '@/tef/cardWait'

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

  /** Listens for the wish, until the answered function is called. */
  listen(dispatch: AppDispatch): () => void {
    return offerToEndWait(dispatch, () => this.requestInteractiveCancel(), { isShown: this.isPix })
  }

  /** Notes the wish; false when the function can't be given up now. */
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

  /** What the next step tells the library: go on, give up at this wait, or give the Pix up. */
  get continua(): '0' | '1' | '-1' {
    if (!this.cancelRequested) return '0'
    return this.isPix ? '-1' : '1'
  }
}
