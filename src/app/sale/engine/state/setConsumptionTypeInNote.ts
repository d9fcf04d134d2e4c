import type { ConsumptionType } from '@/type/sale'

/** Puts the consumption type on top of the note, in place of an earlier one. */
export function setConsumptionTypeInNote(_type: ConsumptionType, _note: string | null): string {
  throw new Error('setConsumptionTypeInNote is not filled in yet')
}
