import { parsePositiveNumber } from '@/helper/Function/numbers'
import { rescaleLine, takeReturnedPart } from '@/sale/engine/line/rescaleLine'
import type { SaleProduct } from '@/type/SaleProduct'
import type { ReturnProduct } from '@/type/SceneSale'
import { restoreDocumentLine } from './restoreDocumentLine'

/** The chosen part of a sold line, at what was paid for it. */
export function restoreReturnLine({
  complements,
  selected: _selected,
  sold_quantity,
  ...line
}: ReturnProduct): SaleProduct {
  const { quantity, vip_quantity, total_vip_discount } = line
  const sold = restoreDocumentLine({
    ...line,
    quantity: sold_quantity,
    complements: complements ? JSON.stringify(complements) : null,
  })
  return {
    ...takeReturnedPart(sold, quantity),
    // Nothing is paid here: what the method of the sale's payment took comes back like any other surcharge.
    prorated_paymentmethod_surcharge: 0,
    sequential_origin: Math.trunc(parsePositiveNumber(line.sequential) ?? 0) || null,
    ...(Number(total_vip_discount) > 0 && {
      vip_return_base: {
        quantity: sold_quantity,
        vip_quantity: Number(vip_quantity ?? 0),
        total_vip_discount: Number(total_vip_discount),
      },
    }),
  }
}

/**
 * A line of the return in another quantity: a share of what was paid, since that of a rounded share may be a cent off. Once the
 * operator has changed what comes back for it, each unit keeps that.
 */
export function changeReturnedQuantity(
  line: SaleProduct,
  quantity: number,
  soldLines: readonly ReturnProduct[],
): SaleProduct {
  const sold = soldLines.find(({ sequential }) => Number(sequential) === line.sequential_origin)
  if (!sold) return rescaleLine(line, quantity)
  const paid = restoreReturnLine({ ...sold, quantity: line.quantity })
  const isAsPaid = line.price === paid.price && line.unit_discount === paid.unit_discount
  if (!isAsPaid) return rescaleByUnit(line, quantity)
  return { ...restoreReturnLine({ ...sold, quantity }), internal_uuid: line.internal_uuid }
}

function rescaleByUnit(line: SaleProduct, quantity: number): SaleProduct {
  const { unit_discount, unit_promotion, unit_surcharge } = line
  const exact = {
    total_discount: unit_discount * line.quantity,
    total_promotion: unit_promotion * line.quantity,
    total_surcharge: unit_surcharge * line.quantity,
  }
  return { ...rescaleLine({ ...line, ...exact }, quantity), unit_discount, unit_promotion, unit_surcharge }
}
