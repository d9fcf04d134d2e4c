import { CONSUMPTIONTYPE_ON_SITE, CONSUMPTIONTYPE_TAKE_AWAY, type ConsumptionType } from '@/type/sale'

const CONSUMPTION_TYPES: readonly string[] = [CONSUMPTIONTYPE_ON_SITE, CONSUMPTIONTYPE_TAKE_AWAY]

/** Puts the consumption type on top of the note, in place of an earlier one. */
export function setConsumptionTypeInNote(type: ConsumptionType, note: string | null): string {
  const rest = (note ?? '')
    .split(/\r?\n/)
    .filter(line => !CONSUMPTION_TYPES.includes(line.trim()))
    .join('\n')
    .trim()
  return rest ? `${type}\n${rest}` : type
}
