/** What the pages of the packaging routine share. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import { SceneRoutineReturnable } from '@/core/slices/SceneRoutineReturnable'
import type { AppThunk } from '@/core/store'
import { printReturnableVoucher } from '@/device/printout/returnableSlips'
import { escapeHtml } from '@/helper/Function/text'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import type { ReturnableRecord } from '@/type/orders'

export const setRoutineReturnable = SceneRoutineReturnable.updateReducer

export const resetRoutineReturnable = (): AppThunk => setRoutineReturnable(SceneRoutineReturnable.initialState)

/** The units that were neither taken off a sale nor handed back. */
export function countRemaining({ movetype, quantity, used, returned }: ReturnableRecord): number {
  return movetype === 'out' ? 0 : quantity - used - returned
}

export function showReturnableFailure(error: unknown, focusOnClose?: string): AppThunk {
  return dialogShow({ title: 'Houve uma falha', text: escapeHtml(describePortalFailure(error)), focusOnClose })
}

/** Nobody waits for the printer; a voucher that failed is printed again from the history. */
export function printVoucher(...voucher: Parameters<typeof printReturnableVoucher>): AppThunk {
  return dispatch => {
    dispatch(printReturnableVoucher(...voucher)).catch(error => {
      console.error('Falha ao imprimir o vale-desconto:', error)
      showFastMessage('Não foi possível imprimir o vale-desconto. Imprima-o de novo pelo histórico.', 'danger')
    })
  }
}
