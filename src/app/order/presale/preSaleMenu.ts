/** What the waiter does with a comanda as a whole, and his ways between the list, the menu and the items. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { valueGetterHide, valueGetterShow } from '@/core/valueGetter/valueGetter'
import { isRecord } from '@/helper/Function/json'
import { escapeHtml, withArticle } from '@/helper/Function/text'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { changeKnownPreSale } from '@/order/portal/changeKnownPreSale'
import { listPreSales } from '@/order/portal/listPreSales'
import { postPreSaleChange } from '@/order/portal/preSaleCalls'
import { describePreSaleFailure, noticePreSaleFailure, reportPreSaleFailure } from '@/order/portal/preSaleFailures'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { getPreSaleType } from '@/order/rules/preSaleBill'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { withGuest } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { PreSale } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { insertPreSale } from './insertPreSale'
import { loadPreSale } from './loadPreSale'
import { printPreSale } from './printPreSale'
import { updatePreSaleFields } from './updatePreSaleFields'

const LONG_NOTICE_MS = 10_000

export function showPreSaleMenu(selectedPreSale: PreSale): AppThunk<Promise<void>> {
  const preSaleIdentificator = selectedPreSale.identificator ?? ''
  return updateSaleReducer({ saleStatus: is.STATUS_SHOWING_PRESALE_MENU, selectedPreSale, preSaleIdentificator })
}

export function showPreSaleEdit(selectedPreSale: PreSale): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: is.STATUS_SHOWING_PRESALE_EDIT, selectedPreSale })
}

export function leavePreSaleMenu(): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: is.STATUS_LISTING_PRESALES, selectedPreSale: null, preSaleIdentificator: '' })
}

/** A new sale that begins on the list as it was last read. */
export function backToPreSaleList(): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    const { preSaleList } = getState().SceneSale
    return dispatch(
      resetSaleState({ initialSaleStatus: is.STATUS_LISTING_PRESALES, preSaleList, filteredPreSaleList: preSaleList }),
    )
  }
}

export function askPreSaleIdentificator(): AppThunk {
  return (dispatch, getState) => {
    const title = `Informe ${withArticle(getState().HelperSettings.presale.term)}`
    const onConfirm = (number: number) => {
      dispatch(valueGetterHide())
      if (number) dispatch(openPreSaleByIdentificator(String(number)))
    }
    dispatch(valueGetterShow({ title, decimal: 0, onConfirm, onCancel: () => dispatch(valueGetterHide()) }))
  }
}

/** Opens the presale with this number, a new one when there is none. */
export function openPreSaleByIdentificator(identificator?: string): AppThunk<Promise<void>> {
  return (dispatch, getState) => {
    dispatch(updateSaleReducer({ preSaleIdentificator: identificator ?? getState().SceneSale.preSaleSearch }))
    return dispatch(insertPreSale())
  }
}

/** Anybody may look at a comanda. A waiter who would change it and must log in first opens it instead, which asks him. */
export function asKnownWaiter(change: AppThunk<unknown>, preSale?: PreSale): AppThunk<Promise<unknown>> {
  return async (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const mustLogIn = HelperSettings.presale.requireSellerPassword && !SceneSale.sellerAuthenticated
    return dispatch(mustLogIn ? loadPreSale(preSale) : change)
  }
}

/** Goes straight to the products, without reading the lines. */
export function startPreSaleItemEntry(preSale: PreSale): AppThunk<Promise<unknown>> {
  const start: AppThunk<Promise<void>> = (dispatch, getState) =>
    dispatch(
      updateSaleReducer({
        selectedPreSale: preSale,
        preSaleIdentificator: preSale.identificator ?? '',
        ...withGuest(getState().SceneSale, preSale, false),
        saleStatus: is.STATUS_WAITING_PRODUCT,
      }),
    )
  return asKnownWaiter(start, preSale)
}

/** The order is complete: the Portal has its new items printed in the kitchen. */
export function notifyPreSaleConfirmation(): AppThunk<Promise<void>> {
  return runSaleCommand(
    async (dispatch, getState) => {
      const { idpresale, identificator } = getState().SceneSale.selectedPreSale ?? {}
      try {
        if (idpresale)
          await dispatch(awaitPortal(() => postPreSaleChange('/presale/notify-confirmation', { idpresale })))
      } catch (error) {
        reportPreSaleFailure('Erro ao notificar confirmação da pré-venda', error)
        const { ofTheTerm } = getPreSaleWords(getState().HelperSettings.presale.term)
        const hint = `A cozinha pode não ter recebido os itens novos ${ofTheTerm} ${identificator}. Abra de novo e toque em "Concluir".`
        showFastMessage(`${describePreSaleFailure(error)}<br>${escapeHtml(hint)}`, 'danger', LONG_NOTICE_MS)
      }
      await dispatch(backToPreSaleList())
    },
    { joinAs: 'notifyPreSaleConfirmation', locks: true },
  )
}

export function closePreSale(): AppThunk {
  return askStatusChange(
    { status: 'closed', act: 'fechamento', article: 'o', verb: 'fechar', stem: 'fechad' },
    preSale => dispatch => {
      dispatch(leavePreSaleMenu())
      dispatch(printPreSale(preSale.idpresale, undefined, { presaletype: getPreSaleType(preSale) }))
    },
  )
}

export function reopenPreSale(): AppThunk {
  return askStatusChange(
    { status: 'open', act: 'reabertura', article: 'a', verb: 'reabrir', stem: 'reabert' },
    backToPreSaleList,
  )
}

function askStatusChange(
  { status, act, article, verb, stem }: Record<'status' | 'act' | 'article' | 'verb' | 'stem', string>,
  afterwards: (preSale: PreSale) => AppThunk<unknown>,
): AppThunk {
  return (dispatch, getState) => {
    const preSale = getState().SceneSale.selectedPreSale
    if (!preSale) return
    const { term, Term, ofTheTerm, ending } = getPreSaleWords(escapeHtml(getState().HelperSettings.presale.term))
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
          { text: 'Não', icon: 'undo', hotkey: 'escape' },
          { text: `Sim, ${verb} ${term}`, color: 'success', icon: 'check', hotkey: 'enter', onClick: confirm },
        ],
      }),
    )
  }
}

/** Changes number, place and name of a presale, whatever was added to it meanwhile. */
export function editPreSale(
  idpresale: string,
  data: Pick<PreSale, 'identificator' | 'customername' | 'place'>,
): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(awaitPortal(() => postPreSaleChange('/presale/update', { idpresale, data })))
      await dispatch(listPreSales(true))
      await dispatch(leavePreSaleMenu())
    } catch (error) {
      dispatch(dialogShow({ title: 'Erro ao editar pré-venda', text: describePreSaleFailure(error) }))
    }
  }
}

/** The waiter takes over a table's call, or has dealt with it. */
export function updateServiceRequest(status: 'acknowledged' | 'handled'): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const preSale = getState().SceneSale.selectedPreSale
    if (!preSale?.servicerequestid) return
    const sent = { idpresaleservicerequest: preSale.servicerequestid, status }
    try {
      const answer = await dispatch(awaitPortal(() => server.post('/presale/service-request/update', sent)))
      const { request } = requireAnswer(answer).data
      const settled = isRecord(request) ? request : {}
      const servicerequestid = String(settled.idpresaleservicerequest ?? sent.idpresaleservicerequest)
      const servicerequeststatus = String(settled.status ?? status)
      await dispatch(changeKnownPreSale(preSale.idpresale, { servicerequestid, servicerequeststatus }))
      showFastMessage(status === 'acknowledged' ? 'Atendimento assumido.' : 'Atendimento concluído.')
      await dispatch(listPreSales())
    } catch (error) {
      noticePreSaleFailure('Erro ao atualizar atendimento', error, 'presale-service-request')
    }
  }
}

export function dispatchPedizapOrder(pedizapid: string): AppThunk<Promise<void>> {
  return async dispatch => {
    const request = { pedizapid, action: 'dispatch' }
    try {
      await dispatch(awaitPortal(() => postPreSaleChange('/pedizap/order-action', request, { redundance: false })))
      showFastMessage('Pedido marcado como "saiu para entrega".')
    } catch (error) {
      showFastMessage(describePreSaleFailure(error) || 'Não foi possível atualizar o pedido no Pedizap.', 'danger')
    }
    await dispatch(leavePreSaleMenu())
  }
}
