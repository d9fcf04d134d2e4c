import type { Flag } from '@/type/database'

/** The one reading of a permission flag. The Portal may send its numbers as text, and the text "0" is no permission. */
export function isGranted(flag: Flag | boolean | string | null | undefined): boolean {
  return Number(flag) === 1
}
