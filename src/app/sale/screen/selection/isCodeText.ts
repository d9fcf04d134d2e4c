import { isNumeric } from '@/helper/Function/numbers'

/** A code that waits for its Enter, perhaps with a quantity before it: "3*789". */
export function isCodeText(text: string): boolean {
  return isNumeric(text) || /^\d+(\.\d+)?\*\d*$/.test(text)
}
