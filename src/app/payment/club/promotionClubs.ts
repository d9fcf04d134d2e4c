import { showFastMessage } from '@/core/notice/showFastMessage'
import { HelperMercafacil } from '@/core/slices/HelperMercafacil'
import type { AppThunk } from '@/core/store'
import type { HelperSettings } from '@/type/HelperSettings'
import type { CarriedRecord } from '@/type/SceneSale'

/**
 * The promotion clubs. This terminal does not talk to them yet: a sale goes on without their benefits, and the operator
 * is told so.
 */

const sellWithoutClub = (club: string) =>
  showFastMessage(`Este caixa ainda não atende o clube ${club}: a venda segue sem os descontos dele.`, 'warning', 6000)

export function isVerantisEnabled(settings: HelperSettings): boolean {
  return Boolean(settings.verantis?.active && settings.fiscal.active)
}

/** Asks the club for the benefits of this sale; true to go on. */
export function validateVerantis(): AppThunk<Promise<boolean>> {
  return async () => {
    sellWithoutClub('Verantis')
    return true
  }
}

/** Gives a validated benefit back to the club; none is ever taken here. */
export async function abandonVerantisTransaction(
  transaction: CarriedRecord | null,
  _options: { strict?: boolean } = {},
): Promise<boolean> {
  return !transaction?.idverantistransaction
}

export function removeVerantisBenefit(): AppThunk<Promise<void>> {
  return async () => {}
}

/** The texts of the discounts that the club gave. */
export function applyCresceVendasDiscounts(): AppThunk<Promise<string[]>> {
  return async () => {
    sellWithoutClub('CresceVendas')
    return []
  }
}

/** Tells the club that a sale with its benefits was cancelled. */
export async function cancelCresceVendasDocument(_iddocument: string): Promise<void> {
  throw new Error('Este caixa ainda não atende o clube CresceVendas.')
}

/** Tells the club that a sale has begun. */
export function startMercafacilTransaction(): AppThunk<Promise<void>> {
  return async () => sellWithoutClub('Mercafácil')
}

/** Ends the club's transaction of this sale, if one is open. */
export function cancelMercafacilTransaction(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (getState().HelperMercafacil.mercafacil) dispatch(HelperMercafacil.updateReducer({ mercafacil: null }))
  }
}

/** Whether the customer's cashback covers the amount; the club can't be asked here, and a payment needs its answer. */
export function checkCresceVendasBalance(_amount: number): AppThunk<Promise<boolean>> {
  return async () => {
    throw new Error('Este caixa ainda não atende o clube CresceVendas.')
  }
}
