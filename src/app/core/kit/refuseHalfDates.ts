import { showFastMessage } from '@/core/notice/showFastMessage'

/**
 * True, and the operator is back in the field, when a dialog has a date or time that was typed in part: the browser gives
 * it out as none, and it would be left out without a word.
 */
export function refuseHalfDates(): boolean {
  const fields = [...document.querySelectorAll<HTMLInputElement>('.modal input:enabled')]
  const half = fields.find(({ validity }) => validity.badInput)
  if (!half) return false
  half.focus()
  showFastMessage(half.type === 'time' ? 'Complete o horário.' : 'Complete a data, com o ano.', 'warning')
  return true
}
