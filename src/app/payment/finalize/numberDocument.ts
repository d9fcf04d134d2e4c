/*
 * Settles under which operation a sale is stored and whether its number comes from here or from
 * the tax authority. Budgets count up from a setting, while other documents numbered here draw on
 * the series kept in the database. A held document leaves with a null number, and a missing number
 * is what makes registerDocument transmit it.
 */
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { type DocumentRecord, SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING } from '@/type/database'
import { OPERATION_BUDGET, OPERATION_SALE_RETURN } from '@/type/sale'
import { nextNonFiscalNumber, nextReturnNumber } from './nextNonFiscalNumber'
import type { SaleToStore } from './saveSaleDocument'

export type Numbering = Pick<DocumentRecord, 'operation' | 'synchronization' | 'document_number'>

/** What the tax authority numbers stays without a number here, and is held until it has one. */
export function numberDocument(
  { operation, isReturnWithNfe }: SaleToStore,
  isServiceOnly: boolean,
): AppThunk<Promise<Numbering>> {
  return async (dispatch, getState) => {
    const settings = getState().HelperSettings
    if (operation === OPERATION_BUDGET && !isServiceOnly) {
      const document_number = await dispatch(takeBudgetNumber())
      return { operation: 'budget', synchronization: SYNCHRONIZATION_WAITING, document_number }
    }
    // A budget of services alone also gets here and becomes 'service', because that test comes
    // before the one on the operation.
    const name = isServiceOnly ? 'service' : operation === OPERATION_SALE_RETURN ? 'sale-return' : 'sale'
    const isFiscal = name === 'sale' ? settings.fiscal.active : isReturnWithNfe
    if (isFiscal) return { operation: name, synchronization: SYNCHRONIZATION_HELD, document_number: null }
    const document_number = await (name === 'sale-return'
      ? nextReturnNumber(settings)
      : nextNonFiscalNumber(name, settings))
    return { operation: name, synchronization: SYNCHRONIZATION_WAITING, document_number }
  }
}

function takeBudgetNumber(): AppThunk<Promise<number>> {
  return async (dispatch, getState) => {
    let number = Number.parseInt(String(getState().HelperSettings.budget.nextBudgetNumber), 10) || 1
    const isTaken = async () => (await db.document.where({ document_number: number, operation: 'budget' }).count()) > 0
    // With 41 in the settings and budgets 41 and 42 already stored, this gives 43 and 44 is saved
    // as the next. A setting that is zero or no number starts the search at 1.
    while (await isTaken()) number += 1
    // Stored at once; what it waits for afterwards is the window.
    void dispatch(saveSettings({ budget: { nextBudgetNumber: number + 1 } }))
    return number
  }
}
