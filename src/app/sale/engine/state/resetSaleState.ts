/*
 * Ends the current sale and puts a fresh one in its place. What the old sale holds outside its
 * record is released around the replacement: a club transaction and the scan queue before it,
 * claims on orders after it. The old sale is therefore captured at the start, since the store
 * holds the new one by the time the last releases run. A failure while the new sale is built is
 * logged and shown, and the remaining steps still run. The new state comes from the initial one,
 * with a few values carried over from the old sale and the settings.
 */
import { dialogHide, showAlert } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { releaseSaleClaim } from '@/delivery/food99/documentClaim'
import { createFood99Instance } from '@/delivery/food99/Food99Integration'
import { showOnSecondDisplay } from '@/device/native/showOnSecondDisplay'
import { db } from '@/helper/Database/database'
import { releaseServiceOrder } from '@/order/portal/releaseServiceOrder'
import { cancelMercafacilTransaction } from '@/payment/club/mercafacil/mercafacilTransaction'
import { abandonVerantisTransaction } from '@/payment/club/verantis/verantisTransactions'
import { forgetSaleBeforePromotions } from '@/sale/engine/payment/saleBeforePromotions'
import { discardScanQueue } from '@/sale/item/scanQueue'
import { releaseSaleMemories } from '@/sale/state/saleMemory'
import { getStartOperation } from '@/sale/state/salePredicates'
import { replaceSale } from '@/sale/state/updateSaleReducer'
import { SYNCHRONIZATION_WAITING } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { INITIAL_SALE_STATE, type SceneSaleState } from '@/type/SceneSale'
import {
  PROMOTION_TRIGGER_ON_GO_TO_PAYMENT,
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  SALEMODEL_PRESALECOLLECTOR,
  SALEMODEL_PRICECHECKER,
  SALEMODEL_SELFCHECKOUT,
  type SaleStatus,
  STATUS_LISTING_PRESALES,
  STATUS_WAITING_CONSULT_PRICE,
  STATUS_WAITING_PRESALE_IDENTIFICATOR,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { abandonSaleCommand, isSaleOver } from './runSaleCommand'

/**
 * The sale fields given here are laid over the new sale last, so they win over the values built
 * for it.
 */
export interface ResetSaleOptions extends Partial<SceneSaleState> {
  /** Builds the new sale only: nothing that the old one held outside the record is released. */
  skipSideEffects?: boolean
  /** Gives the service order back to the Portal. */
  releaseServiceOrderReservation?: boolean
}

/** Starts a new sale. */
export function resetSaleState({
  skipSideEffects = false,
  releaseServiceOrderReservation = false,
  ...fields
}: ResetSaleOptions = {}): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (dispatch(isSaleOver())) return
    const { SceneSale: ended, HelperSettings: settings, HelperDialog } = getState()
    // Noted before anything is released, so a dialog that opens during the reset is not taken for
    // one that the old sale left behind.
    const hadDialog = HelperDialog.dialogs.length > 0

    if (!skipSideEffects) {
      // This release is awaited, so it has finished before the old sale leaves the store; the held
      // label releases below are sent without waiting.
      await abandonVerantisTransaction(ended.verantisTransaction)
      discardScanQueue('a venda foi encerrada')
      void sendHeldReleases(ended.labelWeightReleaseActionIds)
    }

    // Before the new sale stands in item entry, or the old one's items would be brought back into it.
    forgetSaleBeforePromotions()
    try {
      // The running command is abandoned and the memories released while the old sale is still in
      // the store; the replacement comes after both.
      dispatch(abandonSaleCommand())
      releaseSaleMemories(getState)
      // The sale is read anew here, not taken from the copy above, because values carried over,
      // such as the counters, may have changed during the wait.
      const sale = buildNewSale(getState().SceneSale, settings)
      // A caller who gives just the initial status moves the current one along with it. One who
      // gives both gets his own saleStatus, since the fields are spread last.
      const saleStatus = fields.initialSaleStatus ?? sale.saleStatus
      await dispatch(replaceSale({ ...sale, saleStatus, ...fields }))
    } catch (error) {
      console.error('Erro ao resetar o estado da venda:', error)
      dispatch(showAlert('Houve uma falha ao resetar a venda. Verifique o console para mais detalhes.'))
    }

    // Kept outside the try block, so these releases take place even when building the new sale
    // failed.
    if (!skipSideEffects) {
      const isSelfCheckout = settings.general.saleModel === SALEMODEL_SELFCHECKOUT
      if (isSelfCheckout && hadDialog) dispatch(dialogHide())
      void dispatch(cancelMercafacilTransaction())
    }
    showOnSecondDisplay('CAIXA LIVRE', 'center', 'lg')
    // Another checkout may bill an order whose sale became no document.
    if (!skipSideEffects && ended.food99Order && !ended.idDocument) {
      // Uses the captured sale, as the order is no longer in the store. With a document id the
      // sale was billed, and the claim must stay.
      void releaseSaleClaim(dispatch(createFood99Instance()), ended.food99Order)
    }
    // Depends on its own option alone, so the service order is given back even when the other side
    // effects are skipped.
    if (releaseServiceOrderReservation && ended.serviceOrder) void dispatch(releaseServiceOrder(ended.serviceOrder))
  }
}

function buildNewSale(ended: SceneSaleState, settings: HelperSettings): SceneSaleState {
  const { general, presale, budget } = settings
  const firstStatus = getFirstStatus(general.saleModel, presale.keepOnlyPreSaleWorking)
  // The initial state is cloned deeply, so that lists and objects inside it are not shared between
  // one sale and the next.
  return {
    ...structuredClone(INITIAL_SALE_STATE),
    categoryList: ended.categoryList,
    interactiveIsActive: ended.interactiveIsActive,
    typeOfValueEntered: ended.typeOfValueEntered,
    preSaleCounterDefault: ended.preSaleCounterDefault,
    preSaleCounterDelivery: ended.preSaleCounterDelivery,
    preSaleCounterErp: ended.preSaleCounterErp,
    preSaleTerm: presale.term,
    preSalePlaceTerm: presale.placeTerm,
    initialSaleStatus: firstStatus,
    saleStatus: firstStatus,
    lastSaleStatus: null,
    saleKey: crypto.randomUUID(),
    promotionSumary: { [PROMOTION_TRIGGER_ON_GO_TO_PAYMENT]: [], [PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD]: [] },
    ...(budget.active && { operation: getStartOperation(budget, ended.operation) }),
    ...(firstStatus === STATUS_LISTING_PRESALES && ended.initialSaleStatus === firstStatus && keepComandas(ended)),
  }
}

/** The waiter sees the comandas as they were last read until they are read again, which takes a line. */
const keepComandas = ({ preSaleList }: SceneSaleState) => ({
  preSaleList,
  filteredPreSaleList: preSaleList,
})

/**
 * The price checker and the collector have a first status of their own, so the setting to work
 * with pre-sales alone has no effect on them.
 */
function getFirstStatus(saleModel: string, keepOnlyPreSaleWorking: boolean): SaleStatus {
  if (saleModel === SALEMODEL_PRICECHECKER) return STATUS_WAITING_CONSULT_PRICE
  if (saleModel === SALEMODEL_PRESALECOLLECTOR) return STATUS_LISTING_PRESALES
  return keepOnlyPreSaleWorking ? STATUS_WAITING_PRESALE_IDENTIFICATOR : STATUS_WAITING_PRODUCT
}

/** Supervisors' releases of label weights were held until their sale ended. */
async function sendHeldReleases(actionIds: readonly string[]): Promise<void> {
  // The caller does not wait for this, so a failure is caught here; otherwise it would surface as
  // an unhandled rejection.
  try {
    if (actionIds.length === 0) return
    // Marking the records as waiting is what releases them: they join what is still to be sent,
    // and nothing goes out from here directly.
    await db.suspiciousaction
      .where('idsuspiciousaction')
      .anyOf(actionIds)
      .modify({ synchronization: SYNCHRONIZATION_WAITING })
  } catch (error) {
    console.error('Erro ao liberar o envio dos registros de peso da etiqueta:', error)
  }
}
