import { showFastMessage } from '@/core/notice/showFastMessage'
import { NOTICE_MS } from './scanQueue'

/** The operator hears that what he typed did not count. It may be a password, and is never shown. */
export function tellLostText(): void {
  const text = 'O que foi digitado não entrou. Confira a tela e digite de novo.'
  showFastMessage(text, 'warning', NOTICE_MS)
}
