import { settleCashRefunds } from '@/cashier'
import { type AppThunk, dialogShow, navigateTo, showFastMessage } from '@/core'
import { isDocumentRegistered, transmitFiscalDocument } from '@/fiscal'
import { db, dbBackupFull, dbUpdateLastSignal, isBackupRecoveryEnabled } from '@/helper/Database'
import {
  escapeHtml,
  getLoggedUser,
  isSaleScene,
  parseJson,
  playSound,
  reportCaughtError,
  reportError,
  trustedNow,
  writeLocalLog,
} from '@/helper/Function'
import { releaseServiceOrder } from '@/order'
import {
  blockDuplicateSaleAttempt,
  blockDuplicateTefSale,
  findRegisteredSaleAttempt,
  findRegisteredTefPayment,
  makeSaleLiveEvent,
  queueSaleLiveEvents,
  resetSaleState,
  SaleAttemptAlreadyRegisteredError,
  serializeSale,
  TefPaymentAlreadyRegisteredError,
  toIsoTime,
  undoSalePayments,
  updateSaleReducer,
} from '@/sale'
import { clearTefPending } from '@/tef'
import type { DocumentRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import {
  OPERATION_BUDGET,
  OPERATION_SALE,
  OPERATION_SALE_RETURN,
  SALEMODEL_SELFCHECKOUT,
  type SaleOperation,
  STATUS_WAITING_PAYMENT_METHOD,
} from '@/type/sale'
import { deleteDocumentWithLines } from '../deleteDocumentWithLines'
import { abandonVerantisTransaction } from '../promotionClubs'
import { confirmPaymentsAndPresales, dispatchSaleToProduction, runBackgroundAfterSale } from './afterStoring'
import { isReturnWithNfe, moveExcessToChange, repairDiscounts, validateSaleForFinalization } from './checkSale'
import { isFinalizingSale, setFinalizingSale } from './finalizingFlag'
import { buildFinalizeStatusEvents, startPostSale } from './postSale'
import { type SaleToStore, saveSaleDocument } from './saveSaleDocument'
import { elapsedSince, serializeTransmissionTiming } from './transmissionTiming'

export interface FinalizeOptions {
  onSuccess?: (document: DocumentRecord) => unknown
  onError?: (error?: Error) => unknown
  /** Billed from another scene: nobody is there to answer a question or read a dialog. */
  unattended?: boolean
}

/** Finished sales must be told apart in the log of failures, without the operators' credentials. */
const LOG_CATEGORY = 'finalizeSalePortal'

const toError = (error: unknown) => (error instanceof Error ? error : new Error(String(error)))

/**
 * Turns the open sale into a document: checked, stored, numbered by the tax authority or in contingency, and then the
 * next customer. Answers whether the sale was registered; exactly one of the two callbacks is told.
 */
export function finalizeSale(options: FinalizeOptions = {}): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    if (isFinalizingSale()) return false
    setFinalizingSale(true)
    const startedAt = performance.now()
    try {
      dispatch(updateSaleReducer({ finalizeFailed: false }))
      const toStore = await dispatch(prepareSale(options))
      return toStore !== null && (await dispatch(registerSale(toStore, options, startedAt)))
    } finally {
      if (isSaleScene()) dispatch(updateSaleReducer({ loading: false }))
      setFinalizingSale(false)
      void keepSafe()
    }

    /** The sale is on the disk already; what follows only protects the data folder. */
    async function keepSafe() {
      try {
        await dbUpdateLastSignal()
        if (isBackupRecoveryEnabled(getState().HelperSettings)) await dbBackupFull()
      } catch (error) {
        reportCaughtError('medium', 'terminal-database', toError(error).message, error)
      }
    }
  }
}

/** Repairs and checks the sale before anything is written; null when it can't be finished. */
function prepareSale({ onError, unattended }: FinalizeOptions): AppThunk<Promise<SaleToStore | null>> {
  return async (dispatch, getState) => {
    try {
      await dispatch(repairDiscounts())
      const settings = getState().HelperSettings
      const operation = validateSaleForFinalization(getState().SceneSale, settings)
      await dispatch(moveExcessToChange())
      const sale = getState().SceneSale
      if (operation === OPERATION_SALE) await refuseRegisteredSale(sale)
      if (isSaleScene()) dispatch(updateSaleReducer({ loading: true }))
      const iddocument = await discardUnregisteredAttempt(sale)
      return { sale, operation, iddocument, isReturnWithNfe: isReturnWithNfe(sale, settings) }
    } catch (error) {
      if (error instanceof TefPaymentAlreadyRegisteredError) {
        onError?.()
        await dispatch(blockDuplicateTefSale(error.registered))
      } else if (error instanceof SaleAttemptAlreadyRegisteredError) {
        onError?.()
        await dispatch(blockDuplicateSaleAttempt(error.document))
      } else await dispatch(failFinalization(toError(error), onError, unattended))
      return null
    }
  }
}

async function refuseRegisteredSale(sale: SceneSaleState): Promise<void> {
  const payment = await findRegisteredTefPayment(sale.paymentList, { ignoreDocument: sale.budgetOringinId })
  if (payment) throw new TefPaymentAlreadyRegisteredError(payment)
  const document = await findRegisteredSaleAttempt(sale)
  if (document) throw new SaleAttemptAlreadyRegisteredError(document)
}

/**
 * The identity of the document to write. A first try of the same sale that was never numbered is deleted and its identity
 * taken over: the fiscal number reserved for it is used, and the Portal can't issue two coupons.
 */
async function discardUnregisteredAttempt({ saleAttemptId, saleStartedAt }: SceneSaleState): Promise<string> {
  const startedAt = toIsoTime(saleStartedAt)
  if (!saleAttemptId || !startedAt) return crypto.randomUUID()
  const hourBefore = new Date(Date.parse(startedAt) - 60 * 60 * 1000)
  const leftBehind = await db.document
    .where('created')
    .aboveOrEqual(hourBefore)
    .filter(
      (document): boolean =>
        document.operation === 'sale' && document.sale_attempt_id === saleAttemptId && !isDocumentRegistered(document),
    )
    .first()
  if (!leftBehind) return crypto.randomUUID()
  await deleteDocumentWithLines(leftBehind.iddocument)
  return leftBehind.iddocument
}

/** Stores and numbers the sale, and starts what follows. */
function registerSale(toStore: SaleToStore, options: FinalizeOptions, startedAt: number): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { sale, operation } = toStore
    try {
      const stored = await dispatch(saveSaleDocument(toStore))
      if (sale.paymentList.some(payment => payment.tefmodel)) clearTefPending()
      const fiscalFailure = await dispatch(transmitFinalizedDocument(toStore, stored, startedAt))
      if (fiscalFailure) {
        await dispatch(undoUnregisteredSale(toStore, stored, fiscalFailure, options))
        return false
      }
      const document = (await db.document.get(stored.iddocument)) ?? stored
      queueSaleEndEvent(toStore, document)
      await dispatch(confirmPaymentsAndPresales(sale, document))
      void linkLabelWeightReleases(sale, document)
      dispatch(updateSaleReducer({ idDocument: document.iddocument, idDocumentService: null }))
      void dispatch(runBackgroundAfterSale(sale))
      void dispatch(dispatchSaleToProduction(sale, document))

      const onSuccess = createSuccessStep(sale, options)
      if (options.unattended) {
        await dispatch(resetSaleState())
        await onSuccess(document)
        return true
      }
      if (isSaleScene()) showFastMessage(SUCCESS_NOTICES[operation])
      if (getState().HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT) playSound('positiveAction')
      const statuses = dispatch(buildFinalizeStatusEvents(sale, getState().HelperSettings, document))
      dispatch(startPostSale(statuses, { document, onSuccess }))
      return true
    } catch (error) {
      writeLocalLog(LOG_CATEGORY, null, `Error:\n${toError(error).message}\n\nSale:\n${serializeSale(sale)}`)
      await dispatch(failFinalization(toError(error), options.onError, options.unattended))
      return false
    }

    /** Books what was refunded in cash, then tells whoever started the finalization, whatever became of the booking. */
    function createSuccessStep(finished: SceneSaleState, { onSuccess }: FinalizeOptions) {
      return async (document: DocumentRecord) => {
        try {
          await dispatch(settleCashRefunds(finished, document))
        } catch (error) {
          reportCaughtError('high', 'terminal-cashier', toError(error).message, error)
        }
        onSuccess?.(document)
      }
    }
  }
}

const SUCCESS_NOTICES: Record<SaleOperation, string> = {
  [OPERATION_SALE]: 'Venda finalizada com sucesso!',
  [OPERATION_BUDGET]: 'Orçamento finalizado com sucesso!',
  [OPERATION_SALE_RETURN]: 'Devolução finalizada com sucesso!',
}

/** Has the document numbered where the tax authority asks for it; answers the failure when it got no number at all. */
function transmitFinalizedDocument(
  { operation, isReturnWithNfe: isNfeReturn }: SaleToStore,
  { iddocument, created, document_number, operation: storedOperation }: DocumentRecord,
  startedAt: number,
): AppThunk<Promise<Error | null>> {
  return async (dispatch, getState) => {
    const isFiscal = getState().HelperSettings.fiscal.active === true
    const needsNumber = (operation === OPERATION_SALE && storedOperation === 'sale') || isNfeReturn
    if (!isFiscal || !needsNumber || document_number) return null
    const saveMs = elapsedSince(startedAt)
    try {
      const { updateData, timing } = await transmitFiscalDocument(getState(), dispatch, iddocument)
      const transmission_timing = serializeTransmissionTiming({
        ...timing,
        finalizedAt: created,
        saveMs,
        totalMs: elapsedSince(startedAt),
      })
      await db.document.update(iddocument, { synchronization: 1, ...updateData, transmission_timing })
      return null
    } catch (error) {
      const failure = toError(error)
      writeLocalLog(LOG_CATEGORY, null, `Falha no transmitDocumentPortal:\n${failure.message}`)
      reportError('high', 'portal-transmitter', failure.message)
      return failure
    }
  }
}

/** A sale without a number is no sale: nothing of it stays, the customer's money goes back, and the operator is told. */
function undoUnregisteredSale(
  toStore: SaleToStore,
  document: DocumentRecord,
  failure: Error,
  { onError, unattended }: FinalizeOptions,
): AppThunk<Promise<void>> {
  return async dispatch => {
    const { sale, operation } = toStore
    queueSaleEndEvent(toStore, null)
    if (sale.serviceOrder) await dispatch(releaseServiceOrder(sale.serviceOrder))
    await dispatch(undoSalePayments())
    if (sale.budgetOringinId) {
      await db.document.update(sale.budgetOringinId, { status: 'active', cancelled: null, synchronization: 1 })
    }
    await deleteDocumentWithLines(document.iddocument)

    const isReturn = operation === OPERATION_SALE_RETURN
    const word = isReturn ? 'devolução' : 'venda'
    if (!unattended) {
      dispatch(
        dialogShow({
          title: `${isReturn ? 'Devolução' : 'Venda'} não registrada`,
          text: `Não foi possível numerar e transmitir esta ${word}, e ela não será registrada.<br>Verifique a série e o número fiscal do caixa (${isReturn ? 'NF-e' : 'NFC-e/NF-e'}) e refaça a ${word}.<br><br>${escapeHtml(failure.message)}`,
        }),
      )
    }
    await dispatch(resetSaleState())
    if (isSaleScene() && (sale.ifoodOrder || sale.food99Order)) {
      navigateTo(sale.ifoodOrder ? '/IFoodManager' : '/Food99Manager')
    }
    onError?.(failure)
  }
}

/** The sale stays on screen with its payments; the operator reads why. */
function failFinalization(
  error: Error,
  onError: FinalizeOptions['onError'],
  unattended = false,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    await abandonVerantisTransaction(getState().SceneSale.verantisTransaction)
    dispatch(updateSaleReducer({ finalizeFailed: true, loading: false }))
    if (!unattended) {
      dispatch(
        dialogShow({
          title: 'Houve uma falha',
          text: escapeHtml(error.message),
          buttons: [
            {
              text: 'Voltar',
              color: 'danger',
              icon: 'undo',
              hotkey: 'escape',
              onClick: () => dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD })),
            },
          ],
        }),
      )
    }
    onError?.(error)
  }
}

/** The live feed of the store learns how the attempt ended. */
function queueSaleEndEvent({ sale, operation }: SaleToStore, document: DocumentRecord | null): void {
  const startedAt = toIsoTime(sale.saleStartedAt)
  if (operation !== OPERATION_SALE || !sale.saleAttemptId || !startedAt) return
  queueSaleLiveEvents([
    makeSaleLiveEvent(
      document ? 'sale_finished' : 'sale_cancelled',
      { id: sale.saleAttemptId, startedAt },
      {
        iduser: getLoggedUser()?.iduser ?? null,
        created: trustedNow(),
        saleTotal: document?.total_document ?? null,
        documentNumber: document?.document_number ?? null,
      },
    ),
  ])
}

/** A weight that a supervisor released is traced to the coupon it ended in. */
async function linkLabelWeightReleases(sale: SceneSaleState, document: DocumentRecord): Promise<void> {
  const ids = [...new Set([...sale.labelWeightReleaseActionIds, ...(document.suspicious_action_ids ?? [])])]
  if (!ids.length || document.operation !== 'sale' || !document.document_number) return
  try {
    const actions = await db.suspiciousaction.where('idsuspiciousaction').anyOf(ids).toArray()
    const linked = actions
      .filter(action => action.synchronization !== 2)
      .map(action => ({
        ...action,
        synchronization: 1,
        details: JSON.stringify({
          ...parseJson<object>(action.details),
          iddocument: document.iddocument,
          documentNumber: document.document_number,
          terminalNumber: document.terminal_number,
        }),
      }))
    await db.suspiciousaction.bulkPut(linked)
  } catch (error) {
    reportCaughtError('medium', 'label-weight-release-link', toError(error).message, error)
  }
}
