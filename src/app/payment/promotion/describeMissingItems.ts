/*
 * Words what a customer still has to add for a promotion, joining units and money with "e".
 */
import { formatMoney } from '@/helper/Function/numbers'
import type { MissingItem } from '@/type/promotion'
import { countMissing } from './findMissing'

/** "Faltam 2 unidades de ARROZ e R$ 5,00 em compras". */
export function describeMissingItems(items: readonly MissingItem[], missingValue = 0): string {
  const unnamed = items.length > 1 ? ' de outro produto da promoção' : ''
  const parts = items.map(
    ({ missing, productName }) =>
      `${missing} ${missing === 1 ? 'unidade' : 'unidades'}${productName ? ` de ${productName}` : unnamed}`,
  )
  if (missingValue > 0) parts.push(`${formatMoney(missingValue)} em compras`)
  // The verb follows the units alone: 1 unit, or only money, takes "Falta"; 1 + 1 units take
  // "Faltam".
  return `${countMissing(items) > 1 ? 'Faltam' : 'Falta'} ${parts.join(' e ')}`
}
