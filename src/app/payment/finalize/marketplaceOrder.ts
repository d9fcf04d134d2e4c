/** What the finalization does besides for a sale that bills an order of iFood or 99Food. */

import { navigateTo } from '@/core/history'
import type { AppThunk } from '@/core/store'
import { markAttemptTransmitting } from '@/delivery/food99/documentClaim'
import { createFood99Instance } from '@/delivery/food99/Food99Integration'
import { informFood99Document } from '@/delivery/food99/informFood99Document'
import {
  type LostFood99ClaimError,
  registerFood99DocumentAttempt,
  showLostFood99ClaimDialog,
} from '@/delivery/food99/registerFood99DocumentAttempt'
import { linkIFoodDocument } from '@/delivery/ifood/linkIFoodDocument'
import { db } from '@/helper/Database/database'
import { isSaleScene } from '@/helper/Function/screen'
import { undoSalePayments } from '@/sale/engine/cancellation/undoSalePayments'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentRecord } from '@/type/database'
import type { Food99SaleLink, SceneSaleState } from '@/type/SceneSale'

/** The document of a 99Food order is written under the id that the Portal registered, in place of an unnumbered one. */
export function claimDocumentIdentity(
  link: Food99SaleLink,
): AppThunk<Promise<{ iddocument: string; replacesStored: boolean }>> {
  return async dispatch => {
    const food99 = dispatch(createFood99Instance())
    const iddocument = await registerFood99DocumentAttempt(food99, link)
    dispatch(updateSaleReducer({ food99Order: { ...link, documentAttempt: iddocument } }))
    const replacesStored = (await db.document.get(iddocument)) !== undefined
    if (replacesStored) {
      food99.log(
        `Pedido ${link.idfood99order}: descartando o registro sem numeração da tentativa ${iddocument} antes de gravar o cupom de novo.`,
      )
    }
    return { iddocument, replacesStored }
  }
}

/** Just before the document goes to the tax authority. */
export function markOrderTransmitting(
  { food99Order }: SceneSaleState,
  document: DocumentRecord,
): AppThunk<Promise<void>> {
  return async dispatch => {
    if (!food99Order || document.document_number) return
    await markAttemptTransmitting(dispatch(createFood99Instance()), food99Order.idfood99order, document.iddocument)
  }
}

export function linkMarketplaceOrder(
  { ifoodOrder, food99Order }: SceneSaleState,
  iddocument: string,
): AppThunk<Promise<void>> {
  return async dispatch => {
    if (ifoodOrder) await dispatch(linkIFoodDocument(ifoodOrder.idifoodorder, iddocument))
    if (food99Order) await informFood99Document(dispatch(createFood99Instance()), food99Order.idfood99order, iddocument)
  }
}

/** Away from the sale scene, the billing tells the operator. */
export function leaveSaleOfLostClaim(lost: LostFood99ClaimError): AppThunk<Promise<void>> {
  return async dispatch => {
    if (!isSaleScene()) return
    await dispatch(discardSaleOfLostClaim(lost))
    navigateTo('/Food99Manager')
  }
}

/** The operator reads why the sale goes, and what its customer gets back. */
export function discardSaleOfLostClaim(lost: LostFood99ClaimError): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(showLostFood99ClaimDialog(lost))
    if (lost.isElsewhere) await dispatch(undoSalePayments())
    await dispatch(resetSaleState())
  }
}
