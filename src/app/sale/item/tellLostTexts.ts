import type { TypedText } from '@/core/keyboard/watchHand'
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { isSaleScene } from '@/helper/Function/screen'
import { escapeHtml } from '@/helper/Function/text'
import { STATUS_WAITING_COVENANT_PIN } from '@/type/sale'
import { refuseScan } from './enqueueScan'
import { NOTICE_MS } from './scanQueue'

const CHARACTERS_SHOWN = 30

/** The operator hears which of the texts that he typed did not count; a scanned product is told by its queue's notice. */
export function tellLostTexts(texts: readonly TypedText[]): AppThunk {
  return (dispatch, getState) => {
    const scannedCode = texts.at(-1)?.scannedCode
    if (scannedCode && isSaleScene()) {
      dispatch(refuseScan(scannedCode))
      return
    }
    // Punctuation is no loss.
    const typed = texts.filter(({ written }) => /[\p{L}\d]/u.test(written))
    if (typed.length === 0) return
    const names = typed.map(({ written }) => `<b>${escapeHtml(written.slice(0, CHARACTERS_SHOWN))}</b>`).join(', ')
    // A password is never shown.
    const isPin = getState().SceneSale.saleStatus === STATUS_WAITING_COVENANT_PIN
    const what =
      isPin || typed.some(({ isSecret }) => isSecret) ? 'O que foi digitado não entrou' : `Não entrou: ${names}`
    showFastMessage(`${what}. Confira a tela e digite de novo.`, 'warning', NOTICE_MS, 'lost-texts')
  }
}
