import { askPermission } from '@/core/permission/askPermission'
import type { AppState, AppThunk } from '@/core/store'
import { readScaleWeight } from '@/device/scale/readScaleWeight'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatNumber, parseNumber } from '@/helper/Function/numbers'
import { playSound } from '@/helper/Function/playSound'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  type SaleStatus,
  STATUS_LABEL_WEIGHT_MISMATCH,
  STATUS_WAITING_FOR_BALANCE_READING,
  STATUS_WAITING_LABEL_WEIGHT_CHECK,
} from '@/type/sale'
// biome-ignore lint/suspicious/noImportCycles: a weight or a combo's next child confirms the product again
import { confirmProduct } from './confirmProduct'
import { refuseEntry } from './refuseEntry'
import { resetProduct } from './resetProduct'

/** A scale that is silent for so long waits for the operator: other commands go on meanwhile. */
const PATIENCE_MS = 2000

/** An answer counts for the product that asked for it, and only while the sale still waits for it. */
function watchQuestion(getState: () => AppState, saleStatus: SaleStatus) {
  const { product } = getState().SceneSale
  return () => getState().SceneSale.saleStatus === saleStatus && getState().SceneSale.product === product
}

/** What the scale tells, or why it tells nothing. What is scanned meanwhile comes behind the line of the weighed product. */
function weigh(
  status: SaleStatus,
  take: (weight: number) => AppThunk<unknown>,
  fail: (message: string) => AppThunk<unknown>,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isStillAsked = watchQuestion(getState, status)
    const { port, velocity, decimalsOnReading, protocol } = getState().HelperSettings.balance
    const answer = readScaleWeight(port, Number(velocity), Number(decimalsOnReading), undefined, protocol).then(
      weight => weight !== null && take(weight),
      error => fail(getErrorMessage(error)),
    )
    const end = answer.then(next => next && isStillAsked() && dispatch(next))
    if (await Promise.race([answer.then(() => true), sleep(PATIENCE_MS)])) await end
  }
}

/** Takes the quantity of the product being entered from the scale. */
export const readProductWeightFromScale = () =>
  weigh(STATUS_WAITING_FOR_BALANCE_READING, takeWeight, message => refuseEntry(escapeHtml(message)))

/** Weighs a labelled product again. */
export const checkLabelWeight = () =>
  weigh(STATUS_WAITING_LABEL_WEIGHT_CHECK, compareWithLabel, message => compareWithLabel(null, message))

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
