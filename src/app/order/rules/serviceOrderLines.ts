/*
 * Marks which sale lines came from a service order and refuses changes to them. The refusal is a
 * thunk that puts the reason into the sale state and answers true, so its caller knows to stop.
 * Whether the order brings its own seller is read from the loaded order, not from the lines.
 */
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import type { SaleStatus } from '@/type/sale'

/**
 * Only a strict true counts: a line without the field is an ordinary one.
 */
export function isFromServiceOrder(line: Pick<Partial<SaleProduct>, 'from_service_order'>): boolean {
  return line.from_service_order === true
}

/** True, and the operator knows why, when the line belongs to a service order. */
export function refuseServiceOrderItemChange(
  line: Pick<Partial<SaleProduct>, 'from_service_order'>,
  saleStatus?: SaleStatus,
): AppThunk<boolean> {
  return dispatch => {
    // An ordinary line leaves the sale state untouched, including an error already shown there.
    if (!isFromServiceOrder(line)) return false
    // The status is written only when the caller passes one; otherwise the sale keeps the status
    // it has.
    dispatch(
      updateSaleReducer({
        interactiveHumanIn: '',
        interactiveHumanOut: '',
        interactiveError:
          'Este item veio da OS e não pode ser alterado nem cancelado. Para desistir, cancele a venda inteira.',
        ...(saleStatus && { saleStatus }),
      }),
    )
    return true
  }
}

/** The loaded service order names its own seller. */
export function hasServiceOrderSeller({ serviceOrder }: Pick<SceneSaleState, 'serviceOrder'>): boolean {
  // No loaded order, a null seller and an empty seller id all count as no seller.
  return Boolean(serviceOrder?.iduserseller)
}
