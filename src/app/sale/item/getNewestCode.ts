/*
 * Finds the latest record in one pass. One without a date counts as time 0, a tie keeps the
 * earlier in the list, and an empty list gives undefined.
 */
import type { ProductCodeRecord } from '@/type/database'

/** The code that was registered last. */
export function getNewestCode(codes: readonly ProductCodeRecord[]): ProductCodeRecord | undefined {
  return codes.reduce<ProductCodeRecord | undefined>(
    (newest, code) => (newest && getTime(newest) >= getTime(code) ? newest : code),
    undefined,
  )
}

const getTime = ({ created }: ProductCodeRecord) => (created ? new Date(created).getTime() : 0)
