import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { LostFood99ClaimError } from '@/delivery/food99/registerFood99DocumentAttempt'
import { isBackupRecoveryEnabled } from '@/helper/Database/backup/isBackupRecoveryEnabled'
import { dbBackupFull } from '@/helper/Database/backup/snapshots'
import { dbUpdateLastSignal } from '@/helper/Database/dbUpdateLastSignal'
import { storageErrorMessage } from '@/helper/Database/storageErrors'
import { getErrorMessage, toError } from '@/helper/Function/errors'
import { playSound } from '@/helper/Function/playSound'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { isSaleScene } from '@/helper/Function/screen'
import { escapeHtml } from '@/helper/Function/text'
import { abandonVerantisTransaction } from '@/payment/club/verantis/verantisTransactions'
import { isFinalizingSale, setFinalizingSale } from '@/payment/records/finalizingFlag'
import {
  blockDuplicateSaleAttempt,
  blockDuplicateTefSale,
  SaleAttemptAlreadyRegisteredError,
  TefPaymentAlreadyRegisteredError,
} from '@/sale/engine/guard/duplicateSale'
import { findRegisteredTefPayment } from '@/sale/engine/guard/findRegisteredTefPayment'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { leaveSaleCommand, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { findRegisteredSaleAttempt, findUnnumberedDocument } from '@/sale/state/saleAttempt'
import { isPaidOperation } from '@/sale/state/salePredicates'
import { serializeSale } from '@/sale/state/serializeSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { clearTefPendingOfSale } from '@/tef/tefPending'
import type { DocumentRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import {
  OPERATION_BUDGET,
  OPERATION_SALE,
  OPERATION_SALE_RETURN,
  SALEMODEL_SELFCHECKOUT,
  type SaleOperation,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { isReturnWithNfe, moveExcessToChange, repairDiscounts, validateSaleForFinalization } from './checkSale'
import { checkServiceOrder } from './checkServiceOrder'
import { completeSale } from './completeSale'
import { claimDocumentIdentity, leaveSaleOfLostClaim, markOrderTransmitting } from './marketplaceOrder'
import { type FinalizeOptions, type FinishedSale, safeCallback, startPostSale } from './postSale'
import { readAhead } from './readAhead'
import { registerDocument, UnnumberedDocumentError } from './registerDocument'
import { type SaleToStore, saveSaleDocument } from './saveSaleDocument'
import { takeBackDocument } from './takeBackDocument'
import { undoUnregisteredSale } from './undoUnregisteredSale'

/**
 * Turns the open sale into a document: checked, stored, numbered by the tax authority or in contingency, and then the
 * next customer. Answers whether the sale was registered. Exactly one of the two callbacks is told, and only when the next
 * sale may be finalized. Away from the sale scene, where marketplace orders are billed, nobody is asked anything.
 */
export function finalizeSale(options: FinalizeOptions = {}): AppThunk<Promise<boolean>> {
  return async dispatch =>
    !isFinalizingSale() && (await dispatch(runSaleCommand(finalizeSaleCore(options), { locks: true }))) === true
}

function finalizeSaleCore({ onSuccess, onError }: FinalizeOptions): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    // A second call that waited in line finds the sale stored.
    if (getState().SceneSale.idDocument) return false
    setFinalizingSale(true)
    let outcome: Outcome
    try {
      outcome = await dispatch(registerSale(performance.now()))
    } finally {
      if (isSaleScene()) dispatch(updateSaleReducer({ loading: false }))
      setFinalizingSale(false)
    }
    if ('finished' in outcome) await dispatch(startPostSale({ ...outcome.finished, onSuccess }))
    dispatch(leaveSaleCommand())
    if (!('finished' in outcome)) safeCallback(onError, outcome.error)
    await dispatch(protectData())
    return 'finished' in outcome
  }
}

type Outcome = { finished: Omit<FinishedSale, 'onSuccess'> } | { error?: Error }

function registerSale(startedAt: number): AppThunk<Promise<Outcome>> {
  return async (dispatch, getState) => {
    let toStore: SaleToStore | undefined
    let document: DocumentRecord
    try {
      if (getState().SceneSale.finalizeFailed) dispatch(updateSaleReducer({ finalizeFailed: false }))
      toStore = await dispatch(prepareSale())
      await checkServiceOrder(toStore, getState().HelperSettings)
      const stored = await dispatch(saveSaleDocument(toStore))
      if (toStore.sale.paymentList.some(payment => payment.tefmodel)) clearTefPendingOfSale(toStore.sale.paymentList)
      await dispatch(markOrderTransmitting(toStore.sale, stored.document))
      document = await dispatch(registerDocument(stored, startedAt))
    } catch (error) {
      return { error: await dispatch(giveUp(error, toStore)) }
    }
    await dispatch(completeSale(toStore, document))
    if (isSaleScene()) showFastMessage(SUCCESS_NOTICES[toStore.operation])
    if (getState().HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT) playSound('positiveAction')
    return { finished: { sale: toStore.sale, document } }
  }
}

const SUCCESS_NOTICES: Record<SaleOperation, string> = {
  [OPERATION_SALE]: 'Venda finalizada com sucesso!',
  [OPERATION_BUDGET]: 'Orçamento finalizado com sucesso!',
  [OPERATION_SALE_RETURN]: 'Devolução finalizada com sucesso!',
}

/** Repairs and checks the sale before anything is written; throws in words when it can't be finished. */
function prepareSale(): AppThunk<Promise<SaleToStore>> {
  return async (dispatch, getState) => {
    // Side by side, where no amount was typed or something has changed since.
    void readAhead(getState().SceneSale)
    await dispatch(repairDiscounts())
    const settings = getState().HelperSettings
    const operation = validateSaleForFinalization(getState().SceneSale, settings)
    await dispatch(moveExcessToChange())
    const sale = getState().SceneSale
    const mayBeNumbered = operation === OPERATION_SALE || isReturnWithNfe(sale, settings)
    if (isSaleScene()) dispatch(updateSaleReducer({ loading: true }))
    const identity = await dispatch(chooseDocumentIdentity(sale, mayBeNumbered))
    return { sale, operation, ...identity, isReturnWithNfe: isReturnWithNfe(sale, settings) }
  }
}

/** Throws when the sale was registered before. */
function chooseDocumentIdentity(
  sale: SceneSaleState,
  mayBeNumbered: boolean,
): AppThunk<Promise<Pick<SaleToStore, 'iddocument' | 'replacesStored'>>> {
  return async dispatch => {
    if (sale.food99Order) {
      if (mayBeNumbered) await refuseRegisteredSale(sale)
      return dispatch(claimDocumentIdentity(sale.food99Order))
    }
    await refuseRegisteredSale(sale)
    // What the power cut interrupted keeps its fiscal number, so that the Portal can't issue two coupons.
    const stored = await findUnnumberedDocument(sale)
    return { iddocument: stored?.iddocument ?? crypto.randomUUID(), replacesStored: stored !== undefined }
  }
}

async function refuseRegisteredSale(sale: SceneSaleState): Promise<void> {
  const payment = await findRegisteredTefPayment(sale.paymentList, { ignoreDocument: sale.budgetOringinId })
  if (payment) throw new TefPaymentAlreadyRegisteredError(payment)
  // Whether a 99Food order has its coupon is settled by its claim.
  const document = !sale.food99Order && (await findRegisteredSaleAttempt(sale))
  if (document) throw new SaleAttemptAlreadyRegisteredError(document)
}

/** The sale is not registered: discarded, undone or left on screen. Answers what the caller is told. */
function giveUp(error: unknown, toStore: SaleToStore | undefined): AppThunk<Promise<Error | undefined>> {
  return async dispatch => {
    if (error instanceof TefPaymentAlreadyRegisteredError) {
      await dispatch(blockDuplicateTefSale(error.registered))
      return undefined
    }
    if (error instanceof SaleAttemptAlreadyRegisteredError) {
      await dispatch(blockDuplicateSaleAttempt(error.document))
      return undefined
    }
    if (error instanceof LostFood99ClaimError) {
      await dispatch(leaveSaleOfLostClaim(error))
      return error
    }
    let failure = toError(error)
    if (error instanceof UnnumberedDocumentError) {
      try {
        return await dispatch(undoUnregisteredSale(error))
      } catch (undoError) {
        failure = toError(undoError)
      }
    }
    if (toStore) {
      writeLocalLog('finalizeSalePortal', null, `Error:\n${failure.message}\n\nSale:\n${serializeSale(toStore.sale)}`)
    }
    await dispatch(showFinalizationFailure(failure))
    return failure
  }
}

/** The sale stays with its payments, and the operator reads why. */
function showFinalizationFailure(failure: Error): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    await takeBackDocument(sale).catch(error => console.error('Documento sem número não excluído:', error))
    await abandonVerantisTransaction(sale.verantisTransaction)
    dispatch(updateSaleReducer({ finalizeFailed: true }))
    if (!isSaleScene()) return
    dispatch(
      dialogShow({
        title: 'Houve uma falha',
        text: escapeHtml(storageErrorMessage(failure) ?? failure.message),
        buttons: [
          {
            text: 'Voltar',
            color: 'danger',
            icon: 'undo',
            hotkey: 'escape',
            onClick: () => dispatch(leaveFailure()),
          },
        ],
      }),
    )
  }
}

/** Nobody pays for goods that come back, or for a quotation: at the payment methods they would be charged. */
function leaveFailure(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const isPaid = isPaidOperation(settings, sale) || sale.serviceOrder !== null
    await dispatch(isPaid ? backToPaymentMethods() : updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
  }
}

/** The sale is on the disk already: a failure here is no failure of the sale. */
function protectData(): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    const report = (error: unknown) => reportCaughtError('medium', 'terminal-database', getErrorMessage(error), error)
    try {
      await dbUpdateLastSignal()
      if (isBackupRecoveryEnabled(getState().HelperSettings)) dbBackupFull().catch(report)
    } catch (error) {
      report(error)
    }
  }
}
