/*
 * Offers what can be done with the selected comanda as a column of buttons. The comanda comes from
 * SceneSale.selectedPreSale; its status, service request and pedizapid decide which buttons
 * appear, and the printer settings decide about printing. Each button gets a thunk that is
 * dispatched on the click. The delivery notice is the one that first queues a question from here
 * and sends its order from the answer.
 */
import { Button, type ButtonProps } from '@/core/kit/Button'
import { dialogConfirm } from '@/core/slices/dialogQueue'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { closePreSale, reopenPreSale } from '@/order/presale/changePreSaleStatus'
import { dispatchPedizapOrder } from '@/order/presale/dispatchPedizapOrder'
import { leavePreSaleMenu, showPreSaleEdit } from '@/order/presale/preSaleMenu'
import { showPreSaleProducts } from '@/order/presale/preSaleProducts'
import { startPreSaleItemEntry } from '@/order/presale/startPreSaleItemEntry'
import { updateServiceRequest } from '@/order/presale/updateServiceRequest'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import type { PreSale } from '@/type/SceneSale'
import { STATUS_SHOWING_PRESALE_MENU } from '@/type/sale'
import { canPrintFromCollector, printFromCollector } from './printFromCollector'
import { usePreSaleWords } from './usePreSaleWords'

export function PreSaleMenuDialog() {
  const dispatch = useAppDispatch()
  const { term, Term } = usePreSaleWords()
  const preSale = useAppState(state => state.SceneSale.selectedPreSale)
  const canPrint = useAppState(canPrintFromCollector)
  // This return has to stay below the hooks, as React needs the same hooks in the same order at
  // each render. Everything after it may read the comanda's fields freely.
  if (!preSale) return null

  // Without a servicerequestid neither comparison below can match, whatever the request's status
  // says. A request moves one step at a time: pending offers acknowledged, and acknowledged offers
  // handled.
  const call = preSale.servicerequestid && preSale.servicerequeststatus
  // Callers pass plain text, which is escaped here once. The extra props are spread last so that
  // they win: 'primary' replaces the 'light' colour for adding products.
  const option = (text: string, icon: string, act: AppThunk<unknown>, more: ButtonProps = {}) => (
    <Button
      text={escapeHtml(text)}
      icon={icon}
      color="light"
      size="lg"
      align="left"
      block
      onClick={() => dispatch(act)}
      {...more}
    />
  )
  return (
    <StatusDialog status={STATUS_SHOWING_PRESALE_MENU} title={`${Term}: ${preSale.identificator}`}>
      <div className="PreSaleMenu">
        {option('Incluir produtos', 'plus', startPreSaleItemEntry(preSale), { color: 'primary' })}
        {option('Visualizar produtos', 'list', showPreSaleProducts())}
        {call === 'pending' && option('Assumir atendimento', 'bell-concierge', updateServiceRequest('acknowledged'))}
        {call === 'acknowledged' && option('Concluir atendimento', 'check', updateServiceRequest('handled'))}
        {canPrint && option(`Imprimir ${term}`, 'print', printFromCollector())}
        {preSale.status === 'open' && option('Efetuar fechamento', 'lock', closePreSale())}
        {preSale.status === 'closed' && option(`Reabrir ${term}`, 'lock-open', reopenPreSale())}
        {preSale.pedizapid && option('Saiu para entrega', 'motorcycle', askDispatch(preSale))}
        <hr />
        {option('Editar dados', 'pen', showPreSaleEdit(preSale))}
        <hr />
        {option('Voltar', 'undo', leavePreSaleMenu(), { keyAction: 'CANCEL' })}
      </div>
    </StatusDialog>
  )
}

/**
 * The question is markup, because of its bold tag, so the identificator must be escaped before it
 * goes in. The outer thunk just queues the dialog; the inner dispatch runs from the dialog's
 * callback.
 */
function askDispatch({ identificator, pedizapid }: PreSale): AppThunk {
  return dispatch => {
    const question = `Deseja informar que o pedido <b>${escapeHtml(identificator)}</b> saiu para entrega?`
    dispatch(
      dialogConfirm('Informar saída para entrega', question, () => dispatch(dispatchPedizapOrder(String(pedizapid)))),
    )
  }
}
