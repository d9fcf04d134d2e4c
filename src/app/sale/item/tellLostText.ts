import type { TypedText } from '@/core/keyboard/watchHand'
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { isSaleScene } from '@/helper/Function/screen'
import { refuseScan } from './enqueueScan'
import { NOTICE_MS } from './scanQueue'

/** The operator hears that what he typed did not count; a scanned product is told by its queue's notice. */
export function tellLostText({ scannedCode, written }: Pick<TypedText, 'scannedCode' | 'written'>): AppThunk {
  return dispatch => {
    if (scannedCode && isSaleScene()) dispatch(refuseScan(scannedCode))
    // Punctuation is no loss.
    else if (/[\p{L}\d]/u.test(written)) {
      // It may be a password that was typed where nobody asked for one, and is never shown.
      const text = 'O que foi digitado não entrou. Confira a tela e digite de novo.'
      showFastMessage(text, 'warning', NOTICE_MS, 'lost-text')
    }
  }
}
