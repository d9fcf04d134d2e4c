/** The movements of the open cashier, listed over the movement wizard. */

import { printMovementReceiptSafely } from '@/cashier/books/printCashierMovementReceipt'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { askPermission } from '@/core/permission/askPermission'
import { dialogConfirm, dialogShow } from '@/core/slices/dialogQueue'
import { type CashierHistoryRow, HelperCashierHistory } from '@/core/slices/HelperCashierHistory'
import type { AppState, AppThunk } from '@/core/store'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { getErrorMessage } from '@/helper/Function/errors'
import { formatMoney } from '@/helper/Function/numbers'
import { isSaleScene } from '@/helper/Function/screen'
import { escapeHtml } from '@/helper/Function/text'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { UserRecord } from '@/type/database'
import { STATUS_MOVING_CASHIER, STATUS_VIEWING_CASHIER_HISTORY } from '@/type/sale'

/**
 * Dispatched by this file's thunks to change the list state; keys left out of the call, such as
 * data on close, are not named and so not written here.
 */
export const updateCashierHistory = HelperCashierHistory.updateReducer

/**
 * Reads the open cashier's movements, oldest first, and adds the current name of each payment
 * method. Without an open cashier the list is empty, so callers need no separate check.
 */
async function readHistory(state: AppState): Promise<CashierHistoryRow[]> {
  const cashier = await getOpenCashierControl(state)
  if (!cashier) return []
  const { idcashiercontrol } = cashier
  const movements = await db.cashiercontrolmovement.where({ idcashiercontrol }).sortBy('created')
  // bulkGet answers in the order of the ids it is given, with undefined where a record is absent.
  // That keeps index in step with movements below, and a method that no longer exists yields an
  // undefined name instead of an error.
  const methods = await db.paymentmethod.bulkGet(movements.map(movement => movement.idpaymentmethod))
  return movements.map((movement, index) => ({ ...movement, paymentmethod: methods[index]?.name }))
}

/**
 * A null activeRowIndex becomes -1, which no array holds, so no selection and an empty list both
 * give undefined.
 */
function getSelectedMovement({ HelperCashierHistory: history }: AppState): CashierHistoryRow | undefined {
  return history.data[history.activeRowIndex ?? -1]
}

export function openCashierHistory(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Read before anything is shown; the state is then fetched anew, because the one passed in
    // here may be stale after the wait.
    const data = await readHistory(getState())
    // The operator may have left the wizard meanwhile.
    if (!getState().HelperCashierMovement.visible) return
    if (isSaleScene()) dispatch(updateSaleReducer({ saleStatus: STATUS_VIEWING_CASHIER_HISTORY }))
    // The first row starts selected. An empty list gets null, which getSelectedMovement turns into
    // no movement.
    dispatch(updateCashierHistory({ visible: true, data, activeRowIndex: data.length ? 0 : null }))
  }
}

/** Goes back to the movement wizard. */
export function closeCashierHistory(): AppThunk<Promise<void>> {
  return async dispatch => {
    // The sale status returns to the movement wizard, not to the sale, since the wizard is still
    // open behind the list.
    if (isSaleScene()) dispatch(updateSaleReducer({ saleStatus: STATUS_MOVING_CASHIER }))
    dispatch(updateCashierHistory({ visible: false }))
  }
}

/** Prints the receipt of the selected movement again. */
export function reprintCashierHistoryMovement(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const movement = getSelectedMovement(getState())
    if (movement) await dispatch(printMovementReceiptSafely(movement.idcashiercontrolmovement))
  }
}

/** Asks for the permission and a confirmation, then deletes the selected movement. False when none is selected. */
export function deleteCashierHistoryMovement(): AppThunk<boolean> {
  // The answer only tells that a movement was selected and the permission was asked for. The
  // deletion itself runs later, from the dialog.
  return (dispatch, getState) => {
    const movement = getSelectedMovement(getState())
    if (!movement) return false
    const question = `Deseja realmente excluir esta movimentação de ${formatMoney(movement.amount)}? Esta ação não pode ser desfeita.`
    // Holds on to the movement read above, so a selection that changes while the dialogs are open
    // cannot change what gets deleted.
    const confirm = (approver: UserRecord) =>
      dispatch(dialogConfirm('Excluir movimentação', question, () => dispatch(deleteMovement(movement, approver))))
    dispatch(askPermission('can_delete_cashier_movement', confirm))
    return true
  }
}

function deleteMovement(movement: CashierHistoryRow, approver: UserRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { idcashiercontrolmovement, idcashiercontrol, operation, movetype, amount, paymentmethod_name } = movement
    // Time passes between the selection and the confirmation, so the cashier is read again. With
    // none open the left side is undefined, which also differs from the id and refuses the
    // deletion.
    if ((await getOpenCashierControl(getState()))?.idcashiercontrol !== idcashiercontrol) {
      const text = 'A movimentação não pertence ao caixa aberto atual e não pode ser excluída.'
      dispatch(dialogShow({ title: 'Não foi possível excluir', text }))
      return
    }
    try {
      await runCriticalWrite(() => db.cashiercontrolmovement.delete(idcashiercontrolmovement))
    } catch (error) {
      dispatch(dialogShow({ title: 'Houve uma falha', text: escapeHtml(getErrorMessage(error)) }))
      return
    }
    // Reached only after the delete succeeded, so a failed one leaves no audit entry. It keeps
    // both the user who made the movement and the one who approved its removal, as the row itself
    // is gone.
    await registerSuspiciousAction('cashier-movement-delete', {
      ...{ idcashiercontrolmovement, idcashiercontrol, operation, movetype, amount, paymentmethod_name },
      movement_iduser: movement.iduser,
      movement_user: movement.user_name,
      approver_iduser: approver.iduser,
      approver_user: approver.name,
    })
    showFastMessage('Movimentação excluída com sucesso!')

    const data = await readHistory(getState())
    const { activeRowIndex, visible } = getState().HelperCashierHistory
    // Keeps the selection at the same position, within the shorter list. With three rows and the
    // last one (2) deleted, min(2, 1) selects row 1; deleting row 0 keeps 0, now the following
    // movement.
    const selected = data.length ? Math.min(activeRowIndex ?? 0, data.length - 1) : null
    dispatch(updateCashierHistory({ data, activeRowIndex: selected }))
    // An emptied list has nothing left to select, so it gives way to the wizard, unless it was
    // closed meanwhile.
    if (visible && !data.length) await dispatch(closeCashierHistory())
  }
}
