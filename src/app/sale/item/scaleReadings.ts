import { askPermission } from '@/core/permission/askPermission'
import type { AppState, AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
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

type ReadWeight = typeof readScaleWeight

/** A plate that was just put down has come to rest by then, and is weighed. */
const WEIGHING_MS = 2500

/** The scale has one port: whoever comes during a reading waits for its end, and reads if he is still waiting then. */
const readings = { last: Promise.resolve<unknown>(null) }

function readInTurn(
  { HelperSettings }: AppState,
  readWeight: ReadWeight,
  isStillAsked: () => boolean,
): Promise<number | null> {
  const { port, velocity, decimalsOnReading, protocol } = HelperSettings.balance
  const reading = readings.last.then(() =>
    isStillAsked() ? readWeight(port, Number(velocity), Number(decimalsOnReading), undefined, protocol) : null,
  )
  readings.last = reading.catch(() => null) // Its own caller tells the operator.
  return reading
}

/** A reading counts for the product that asked for it, and only while the sale still waits for it. */
function watchQuestion(getState: () => AppState, saleStatus: SaleStatus) {
  const { product } = getState().SceneSale
  return () => getState().SceneSale.saleStatus === saleStatus && getState().SceneSale.product === product
}

/**
 * Weighs what lies there already: keys and touches of a hand that goes on come behind it. An empty scale may take half a
 * minute; then the operator is asked, and other commands go on.
 */
export function weighAtOnce(reading: AppThunk<Promise<void>>): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const weigh = () => Promise.race([dispatch(reading), sleep(WEIGHING_MS)])
    await (getState().SceneSale.interactiveIsActive ? weigh() : dispatch(underVeil('Pesando...', weigh)))
  }
}

/** Takes the quantity of the product being entered from the scale. */
export function readProductWeightFromScale(readWeight: ReadWeight = readScaleWeight): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isStillAsked = watchQuestion(getState, STATUS_WAITING_FOR_BALANCE_READING)
    try {
      const productQuantity = await readInTurn(getState(), readWeight, isStillAsked)
      if (productQuantity === null || !isStillAsked()) return
      dispatch(updateSaleReducer({ productQuantity, productQuantityInformed: true }))
    } catch (error) {
      if (isStillAsked()) dispatch(refuseEntry(escapeHtml(getErrorMessage(error))))
      return
    }
    await dispatch(confirmProduct())
  }
}

const toGrams = (kilograms: number) => Math.round(1000 * kilograms)
const formatWeight = (kilograms: number | null) => `${formatNumber(kilograms, 3)} kg`

/** Weighs a labelled product again; a difference, or a scale that does not answer, needs a supervisor. */
export function checkLabelWeight(readWeight: ReadWeight = readScaleWeight): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isStillAsked = watchQuestion(getState, STATUS_WAITING_LABEL_WEIGHT_CHECK)
    let actualWeight: number | null = null
    let readError: string | null = null
    try {
      actualWeight = await readInTurn(getState(), readWeight, isStillAsked)
      if (actualWeight === null) return
    } catch (error) {
      readError = getErrorMessage(error)
    }
    if (!isStillAsked()) return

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
