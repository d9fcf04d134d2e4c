import { askPermission } from '@/core/permission/askPermission'
import type { AppState, AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { readScaleWeight } from '@/device/scale/readScaleWeight'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatNumber, parseNumber } from '@/helper/Function/numbers'
import { playSound } from '@/helper/Function/playSound'
import { escapeHtml } from '@/helper/Function/text'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  type SaleStatus,
  STATUS_LABEL_WEIGHT_MISMATCH,
  STATUS_WAITING_FOR_BALANCE_READING,
  STATUS_WAITING_LABEL_WEIGHT_CHECK,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { askForEntry } from './askForEntry'
// biome-ignore lint/suspicious/noImportCycles: a weight or a combo's next child confirms the product again
import { confirmProduct } from './confirmProduct'
import { getEntryQuantity } from './getMissingData'
import { refuseEntry } from './refuseEntry'
import { resetProduct } from './resetProduct'

type WeighingStatus = typeof STATUS_WAITING_FOR_BALANCE_READING | typeof STATUS_WAITING_LABEL_WEIGHT_CHECK

/** A scale that says nothing for so long is off, or its plate does not come to rest. */
const SILENT_MS = 2500

function readScale({ HelperSettings }: AppState, timeoutMs?: number, acceptZero?: boolean, equalReadings?: number) {
  const { port, velocity, decimalsOnReading, protocol } = HelperSettings.balance
  const line = [port, Number(velocity), Number(decimalsOnReading)] as const
  return readScaleWeight(...line, timeoutMs, protocol, acceptZero, equalReadings)
}

/**
 * Weighs what lies on the scale: keys and touches of a hand that goes on come behind it. Only an empty or silent scale asks
 * the operator.
 */
export const weigh = (status: WeighingStatus): AppThunk<Promise<void>> =>
  runSaleCommand(async (dispatch, getState) => {
    // What is pressed meanwhile is for the next product.
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    const read = () => readScale(getState(), SILENT_MS, true).catch(() => null)
    const weight = await dispatch(underVeil('Pesando...', read))
    const isLabelCheck = status === STATUS_WAITING_LABEL_WEIGHT_CHECK
    if (weight) {
      await dispatch(isLabelCheck ? compareWithLabel(weight) : takeWeight(weight))
      return
    }
    const productQuantity = isLabelCheck ? getEntryQuantity(getState().SceneSale) : null
    dispatch(askForEntry(status, { productQuantity }))
    // It may take half a minute: other commands go on meanwhile.
    void dispatch(isLabelCheck ? checkLabelWeight() : readProductWeightFromScale())
  })

/** An answer counts for the product that asked for it, and only while the sale still waits for it. */
function watchQuestion(getState: () => AppState, saleStatus: SaleStatus) {
  const { product } = getState().SceneSale
  return () => getState().SceneSale.saleStatus === saleStatus && getState().SceneSale.product === product
}

/** Waits until something lies on the scale, which is weighed then, or it fails. */
function awaitGoods(status: WeighingStatus, fail: (message: string) => AppThunk<unknown>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isStillAsked = watchQuestion(getState, status)
    const answer = await readScale(getState(), undefined, false, 1).then(
      weight => weight !== null && weigh(status),
      error => fail(getErrorMessage(error)),
    )
    if (answer && isStillAsked()) await dispatch(answer)
  }
}

/** Takes the quantity of the product being entered from the scale. */
export const readProductWeightFromScale = () =>
  awaitGoods(STATUS_WAITING_FOR_BALANCE_READING, message => refuseEntry(escapeHtml(message)))

/** Weighs a labelled product again. */
export const checkLabelWeight = () =>
  awaitGoods(STATUS_WAITING_LABEL_WEIGHT_CHECK, message => compareWithLabel(null, message))

function takeWeight(productQuantity: number): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(updateSaleReducer({ productQuantity, productQuantityInformed: true }))
    await dispatch(confirmProduct())
  }
}

const toGrams = (kilograms: number) => Math.round(1000 * kilograms)
const formatWeight = (kilograms: number | null) => `${formatNumber(kilograms, 3)} kg`

/** A difference, or a scale that does not answer, needs a supervisor. */
function compareWithLabel(actualWeight: number | null, readError: string | null = null): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { labelWeight, product, productCode } = getState().SceneSale
    if (actualWeight !== null && isWithinTolerance(getState(), labelWeight ?? 0, actualWeight)) {
      dispatch(updateSaleReducer({ labelWeightChecked: true, labelWeightRead: actualWeight, labelWeightError: null }))
      await dispatch(confirmProduct())
      return
    }

    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_LABEL_WEIGHT_MISMATCH,
        labelWeightRead: actualWeight,
        labelWeightError: readError,
      }),
    )
    playSound('productNotFound')
    const isReleaseWanted = watchQuestion(getState, STATUS_LABEL_WEIGHT_MISMATCH)
    const release = async (iduserpermission: string) => {
      if (!isReleaseWanted()) return
      const details = {
        idproduct: product?.idproduct,
        productName: product?.name,
        code: productCode,
        labelWeight,
        actualWeight,
        readError,
        iduserpermission,
      }
      // Held back until the sale it belongs to ends.
      const idAction = await registerSuspiciousAction('cashier-label-weight-release', details, false)
      const { labelWeightReleaseActionIds } = getState().SceneSale
      dispatch(
        updateSaleReducer({
          labelWeightReleaseActionIds: [...labelWeightReleaseActionIds, idAction],
          labelWeightChecked: true,
        }),
      )
      await dispatch(confirmProduct())
    }
    dispatch(
      askPermission(
        'can_release_security_balance',
        ({ iduser }) => release(iduser),
        () => dispatch(resetProduct()),
        readError === null
          ? `Peso não confere. Etiqueta: ${formatWeight(labelWeight)}. Balança: ${formatWeight(actualWeight)}.`
          : `Não foi possível conferir o peso na balança. ${escapeHtml(readError)}`,
      ),
    )
  }
}

function isWithinTolerance({ HelperSettings }: AppState, labelWeight: number, actualWeight: number): boolean {
  const { labelWeightTolerance, labelWeightToleranceMinGrams } = HelperSettings.balance
  const labelGrams = toGrams(labelWeight)
  const tolerance = Math.max(
    Math.round((labelGrams * (parseNumber(labelWeightTolerance) ?? 10)) / 100),
    parseNumber(labelWeightToleranceMinGrams) ?? 20,
  )
  return Math.abs(toGrams(actualWeight) - labelGrams) <= tolerance
}
