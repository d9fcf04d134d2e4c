import { type AppThunk, HelperMercafacil, showFastMessage } from '@/core'
import { goToPayment, updateSaleReducer } from '@/sale/engine'
import { setInteractiveHuman } from '@/sale/input'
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

/** Takes what the customer identifies himself with, a CPF/CNPJ or a voucher; true when the sale went on to payment. */
export function setVerantisIdentifier(text: string): AppThunk<Promise<boolean>> {
  return async dispatch => {
    dispatch(setInteractiveHuman(''))
    const verantisIdentifier = text.trim()
    if (!verantisIdentifier) {
      dispatch(updateSaleReducer({ interactiveError: 'Informe o CPF, CNPJ ou voucher da Verantis.' }))
      return false
    }
    dispatch(updateSaleReducer({ verantisIdentifier }))
    return (await dispatch(goToPayment())) !== false
  }
}

/** Goes on to payment without the club. */
export function skipVerantisIdentifier(): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(removeVerantisBenefit())
    dispatch(updateSaleReducer({ verantisIdentifier: null }))
    await dispatch(goToPayment())
    dispatch(setInteractiveHuman(''))
  }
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
