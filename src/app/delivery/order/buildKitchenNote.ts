import type { DeliveryOrderItem } from './DeliveryOrder'

/** The options of an item and what its customer wrote about it, each in a line of its own. */
export function buildKitchenNote(options: DeliveryOrderItem['options'], observations: string | null): string {
  return [...options.map(({ quantity, name }) => `+${quantity}: ${name}`), observations].filter(Boolean).join('\n')
}
