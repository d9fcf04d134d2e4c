import type { AppThunk } from '@/core/store'
import { uniqueValues } from '@/helper/Function/lists'
import { readCachedPreSaleList } from '@/order/portal/preSaleCache'
import { fetchAllPreSales } from '@/order/portal/preSaleCalls'
import { reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { getPreSaleType } from '@/order/rules/preSaleBill'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import { createLiberationFile, findHeldNumber } from './ticketGateFiles'

/**
 * Lets the guest of an ended comanda leave, and those whose comandas a waiter had joined to it. He may also have given it
 * another number since it was opened here.
 */
export function releaseGuests(preSale: PreSale, lines: readonly SaleProduct[]): AppThunk<Promise<void>> {
  return async dispatch => {
    const held = await findHeldNumber(preSale)
    await dispatch(createLiberationFile(preSale))
    const joined = uniqueValues([held ?? [], lines.flatMap(line => line.presale_identificator ?? [])].flat())
    await dispatch(
      releaseCards(
        preSale,
        joined.filter(number => number !== preSale.identificator),
      ),
    )
  }
}

/** Lets out whoever holds a card that once belonged to the presale. */
export function releaseCards(preSale: PreSale, numbers: readonly string[]): AppThunk<Promise<void>> {
  return async dispatch => {
    if (numbers.length === 0) return
    // Another guest may hold that card by now, and owe what he ordered.
    const open = await listOpen(getPreSaleType(preSale))
    for (const identificator of numbers) {
      const isTaken = open.some(other => other.identificator === identificator && other.idpresale !== preSale.idpresale)
      if (!isTaken) await dispatch(createLiberationFile({ ...preSale, identificator }))
    }
  }
}

async function listOpen(presaletype: string): Promise<PreSale[]> {
  try {
    return await fetchAllPreSales(presaletype)
  } catch (error) {
    reportPreSaleFailure('Erro ao listar pré-vendas para a catraca', error)
    return readCachedPreSaleList({ presaletype })
  }
}
