import { showFastMessage } from '@/core/notice/showFastMessage'
import type { HelperSettings } from '@/type/HelperSettings'

/**
 * For papers that somebody asks for: says so, and answers true, where this checkout prints none. Papers that come by
 * themselves are left out without a word.
 */
export function tellIfPrinterIsOff({ printer }: Pick<HelperSettings, 'printer'>): boolean {
  if (!printer.active) showFastMessage('A impressora está desativada neste caixa.', 'danger')
  return !printer.active
}
