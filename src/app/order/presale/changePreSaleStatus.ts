/*
 * Asks the cashier to confirm and then closes or reopens the selected presale. Both actions share
 * one dialog builder; they differ in the status, the Portuguese word forms and the step that
 * follows a successful change. Closing leaves the menu and prints the bill, reopening resets the
 * sale.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { getPreSaleType } from '@/order/rules/preSaleBill'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import type { PreSale } from '@/type/SceneSale'
import { leavePreSaleMenu } from './preSaleMenu'
import { printPreSale } from './printPreSale'
import { updatePreSaleFields } from './updatePreSaleFields'

export function closePreSale(): AppThunk {
  return askStatusChange(
    { status: 'closed', act: 'fechamento', article: 'o', verb: 'fechar', stem: 'fechad' },
    preSale => dispatch => {
      dispatch(leavePreSaleMenu())
      dispatch(printPreSale(preSale.idpresale, { presaletype: getPreSaleType(preSale), skipSaleSideEffects: true }))
    },
  )
}

export function reopenPreSale(): AppThunk {
  return askStatusChange({ status: 'open', act: 'reabertura', article: 'a', verb: 'reabrir', stem: 'reabert' }, () =>
    resetSaleState(),
  )
}

function askStatusChange(
  { status, act, article, verb, stem }: Record<'status' | 'act' | 'article' | 'verb' | 'stem', string>,
  afterwards: (preSale: PreSale) => AppThunk<unknown>,
): AppThunk {
  return (dispatch, getState) => {
    const preSale = getState().SceneSale.selectedPreSale
    if (!preSale) return
    // The configured term is escaped here because it goes into the dialog's HTML as part of
    // `ofTheTerm`.
    const { term, Term, ofTheTerm, ending } = getPreSaleWords(escapeHtml(getState().HelperSettings.presale.term))
    // Runs as the callback of the update. It uses the presale captured when the dialog opened, so
    // a selection changed meanwhile does not redirect the print. Stem and ending join to one word:
    // "fechad" and "a" give "fechada".
    const finish = () => {
      showFastMessage(`${Term} ${stem}${ending} com sucesso!`)
      dispatch(afterwards(preSale))
    }
    const confirm = () => dispatch(updatePreSaleFields(preSale.idpresale, { status }, finish))
    dispatch(
      dialogShow({
        title: `Efetuar ${act}`,
        text: `Deseja efetuar ${article} ${act} ${ofTheTerm} <b>${escapeHtml(preSale.identificator)}</b>?`,
        buttons: [
          { text: 'Não', color: 'danger', icon: 'undo', hotkey: 'escape' },
          { text: `Sim, ${verb} ${term}`, color: 'success', icon: 'check', hotkey: 'enter', onClick: confirm },
        ],
      }),
    )
  }
}
