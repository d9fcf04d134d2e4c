/*
 * Changes the wizard's answers and keeps what depends on them in step. A new operation empties the
 * payment methods and loads those it allows, and choosing a bleed also asks for permission, opens
 * the drawer and may load balances. The loads run in the background, so each checks that its
 * operation is still chosen before it writes its result. Steps are activated only after the
 * answers that unlock them are stored.
 */
import { type CashierFlag, listActivePaymentMethods } from '@/cashier/books/paymentMethods'
import { readOpenCashierBalances } from '@/cashier/books/readCashierBalances'
import { askPermission } from '@/core/permission/askPermission'
import { type CashierMovementState, HelperCashierMovement } from '@/core/slices/HelperCashierMovement'
import type { AppThunk } from '@/core/store'
import { openCashDrawer } from '@/device/print/openCashDrawer'
import type { ManualMovementOperation } from '@/type/cashierMovement'
import { listMovementSteps, type MovementStep } from './movementSteps'

/**
 * Names the flag by which the payment methods are listed; bleed and reinforcement share one.
 */
const METHOD_FLAGS: Record<ManualMovementOperation, CashierFlag> = {
  income: 'cashierincome',
  expense: 'cashierexpense',
  bleed: 'cashieropen',
  reinforcement: 'cashieropen',
}

/** Changes the wizard's answers; another operation offers other payment methods. */
export function updateCashierMovement(data: Partial<CashierMovementState>): AppThunk {
  return (dispatch, getState) => {
    // Clearing the operation with null does not count as another one, so it starts no load.
    const isOtherOperation = data.operation && data.operation !== getState().HelperCashierMovement.operation
    // The old list goes out in the same update that brings the new operation, so methods of the
    // previous one are never offered under it.
    dispatch(HelperCashierMovement.updateReducer({ ...data, ...(isOtherOperation && { paymentMethodList: [] }) }))
    if (isOtherOperation) void dispatch(loadCashierMovementPaymentMethods())
  }
}

/** Makes a step the active one, when the wizard shows it. */
export function goToMovementStep(step: MovementStep): AppThunk {
  return (dispatch, getState) => {
    // A step that is not unlocked yet gives -1, and the active step stays as it is.
    const stepActiveIndex = listMovementSteps(getState().HelperCashierMovement).indexOf(step)
    if (stepActiveIndex >= 0) dispatch(updateCashierMovement({ stepActiveIndex }))
  }
}

function loadCashierMovementPaymentMethods(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { operation } = getState().HelperCashierMovement
    if (!operation) return
    const paymentMethodList = await listActivePaymentMethods(METHOD_FLAGS[operation])
    // If the operator switched from expense to bleed during the load, the late expense list is
    // dropped. This update carries no operation, so it starts no further load.
    if (getState().HelperCashierMovement.operation === operation) dispatch(updateCashierMovement({ paymentMethodList }))
  }
}

/** A bleed is authorized at once, since the drawer opens for counting before the amount is known. */
export function selectCashierMovementOperation(operation: ManualMovementOperation): AppThunk {
  return (dispatch, getState) => {
    dispatch(updateCashierMovement({ operation }))
    // Needs the operation stored first, as the payment method step is listed only after it is
    // answered.
    dispatch(goToMovementStep('paymentMethod'))
    if (operation !== 'bleed') return

    const authorize = () => {
      dispatch(updateCashierMovement({ operationAuthorized: true }))
      if (getState().HelperSettings.cashier.showBalanceOnBleed) void dispatch(loadBleedBalances())
      // Neither the balances nor the drawer is awaited, so the operator can go on at once.
      void dispatch(openCashDrawer())
    }
    const giveUp = () => {
      // Once the operation is null the step list ends at the operation, which makes it the step to
      // return to.
      dispatch(updateCashierMovement({ operation: null }))
      dispatch(goToMovementStep('operation'))
    }
    // A bleed chosen again after it was authorized skips the question, but still opens the drawer.
    if (getState().HelperCashierMovement.operationAuthorized) authorize()
    else dispatch(askPermission('can_perform_bleed', authorize, giveUp))
  }
}

function loadBleedBalances(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const balanceByPaymentMethod: Record<string, number> = {}
    try {
      const balanceOf = await readOpenCashierBalances(getState().HelperSettings)
      for (const method of await listActivePaymentMethods('cashieropen')) {
        // Without a balance reader the map stays empty instead of showing zeros.
        if (balanceOf) balanceByPaymentMethod[method.idpaymentmethod] = balanceOf(method).current
      }
    } catch (error) {
      // The balances only inform the operator, so a failure is logged and the bleed goes on with
      // those gathered until then.
      console.error('Falha ao calcular o saldo para a sangria:', error)
    }
    const isStillBleed = getState().HelperCashierMovement.operation === 'bleed'
    if (isStillBleed) dispatch(updateCashierMovement({ balanceByPaymentMethod }))
  }
}
