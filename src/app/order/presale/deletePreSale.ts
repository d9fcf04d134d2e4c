/*
 * Removes a presale at the Portal once neither the open sale nor the Portal shows payments for it,
 * then records the deletion, forgets the cached copy and creates the liberation file. Those later
 * steps need a successful delete: a refusal or an error returns before them. The command for the
 * selected presale maps the outcome to the next sale state.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { escapeHtml, withArticle } from '@/helper/Function/text'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { forgetCachedPreSale } from '@/order/portal/preSaleCache'
import { fetchPreSaleItems, postPreSaleChange, REPEATEDLY } from '@/order/portal/preSaleCalls'
import { showPreSaleFailure } from '@/order/portal/preSaleFailures'
import { getUpdateStamp } from '@/order/rules/preSaleBill'
import { createLiberationFile } from '@/order/ticketGate/ticketGateFiles'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { UserRecord } from '@/type/database'
import type { PreSale } from '@/type/SceneSale'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'

type Granting = Partial<UserRecord> | null

/** Deletes a presale that nobody has paid anything for, and lets its guest through the gate. */
export function deletePreSale(
  preSale: PreSale,
  permissionUser: Granting = null,
): AppThunk<Promise<'deleted' | 'has-payments' | 'failed'>> {
  return async (dispatch, getState) => {
    const { idpresale, identificator, presaletype, totalpresale } = preSale
    const { paymentList, preSaleTerm } = getState().SceneSale
    // Payments are reported as false rather than thrown, so the catch below handles only real
    // failures and the two cases get different dialogs.
    const remove = async () => {
      if (paymentList.length > 0) return false
      // Read from the Portal just before deleting, because it may hold payments that the local
      // list lacks.
      if ((await fetchPreSaleItems(preSale)).paymentList.length > 0) return false
      const request = { idpresale, presaletype, lastUpdate: getUpdateStamp(preSale) }
      await postPreSaleChange('/presale/delete', request, REPEATEDLY)
      return true
    }
    try {
      if (!(await dispatch(awaitPortal(remove)))) {
        const name = escapeHtml(withArticle(getPreSaleTerm(presaletype, preSaleTerm)))
        dispatch(dialogShow({ text: `Cancele os pagamentos lançados antes de excluir ${name}.` }))
        return 'has-payments'
      }
    } catch (error) {
      dispatch(showPreSaleFailure('Erro ao remover pré-venda', error, 'Falha ao remover pré-venda'))
      return 'failed'
    }
    // Stays null when nobody had to grant the deletion, and the audit entry is still written.
    const iduserpermission = permissionUser?.iduser ?? null
    await registerSuspiciousAction('presale-delete', {
      identificator,
      presaletype,
      value: totalpresale,
      iduserpermission,
    })
    await forgetCachedPreSale(idpresale)
    await dispatch(createLiberationFile(preSale))
    return 'deleted'
  }
}

/** Deletes the selected presale and starts a new sale. */
export function cancelSelectedPreSale(permissionUser: Granting = null): AppThunk<Promise<void>> {
  return runSaleCommand(
    async (dispatch, getState) => {
      const { selectedPreSale } = getState().SceneSale
      const outcome = selectedPreSale && (await dispatch(deletePreSale(selectedPreSale, permissionUser)))
      const stay = { saleStatus: STATUS_WAITING_PRODUCT, cancellationPermissionUser: null } as const
      // Only 'has-payments' keeps the sale open, so its payments can be cancelled first;
      // 'deleted', 'failed' and no selected presale all reset it. Staying also clears the granting
      // user, so the permission doesn't carry over to a later attempt.
      await dispatch(outcome === 'has-payments' ? updateSaleReducer(stay) : resetSaleState())
    },
    { joinAs: 'cancelSelectedPreSale', locks: true },
  )
}
