/*
 * Offers the actions that the selected 99Food order allows in its present state. Status, delivery
 * type and pending requests of the row decide which buttons appear. Simple actions ask for a yes,
 * call the integration and then poll for remote changes; those that need more input write the
 * order's id to the scene state, which opens the matching question in Food99Modals. The row isn't
 * changed here: new buttons appear when an updated row comes in as a prop.
 */
import { useEffect, useState } from 'react'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogConfirm } from '@/core/slices/dialogQueue'
import { useAppDispatch } from '@/core/store'
import { awaitsConfirmation } from '@/delivery/food99/dialogNewOrder'
import { isDocumentedElsewhere } from '@/delivery/food99/linkFood99Document'
import { FOOD99, food99DisplayId, MERCHANT } from '@/delivery/food99/normalizeFood99Order'
import { printFood99Order } from '@/delivery/food99/printFood99Order'
import { concludeFood99Order, resolveFood99Order } from '@/delivery/food99/resolveFood99Order'
import { hasPendingCancelRequest, hasPendingRefundRequest } from '@/delivery/order/customerRequests'
import { isFinalStatus } from '@/delivery/order/listOrders'
import { updateFood99ManagerScene } from '@/delivery/order/refreshOrderList'
import { db } from '@/helper/Database/database'
import { escapeHtml } from '@/helper/Function/text'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'
import type { Food99OrderRecord } from '@/type/database'
import type { Food99ModalField } from './Food99Modals'
import { ActionButton, CheckStatusButton, GenerateDocumentButton, ReloadButton } from './orderActions'
import { PrintDocumentButton } from './PrintDocumentButton'
import { useFood99 } from './useIntegration'
import { showOrderFailure, useWork } from './useWork'

/**
 * The wording CheckStatusButton uses for this marketplace.
 */
const WORDS = {
  marketplace: 'A 99Food',
  source: 'A nuvem',
  at: 'na 99Food',
  unknown: 'A nuvem não conhece este pedido.',
}

/**
 * One useWork serves all the confirmed actions, so while one of them runs, the others and the
 * buttons that open a question are disabled too.
 */
export function Food99OrderActions({ row }: { row: Food99OrderRecord }) {
  const dispatch = useAppDispatch()
  const food99 = useFood99()
  const [isBusy, run] = useWork()
  // Called before the early return below, as hooks must run in the same order on every render. For
  // a coupon issued at another terminal it gets null, so nothing is looked up and no print button
  // shows.
  const storedDocument = useStoredDocument(isDocumentedElsewhere(row) ? null : row.iddocument)
  if (!food99) return null

  const { idfood99order: orderId, status, deliverytype } = row
  // This is markup for the dialogs, so the id, which comes from the order's data, is escaped
  // before it is wrapped in the tag.
  const number = `<b>${escapeHtml(food99DisplayId(row.detail, row.pickupcode))}</b>`
  // Confirmed and not yet finished. Cancelling items and the store's own report of delivery depend
  // on it; "Pronto" is narrower and needs CONFIRMED, so it goes away once the order is READY.
  const isInStore = status === 'CONFIRMED' || status === 'READY'

  // Builds the props of a button that asks first. The click only opens the dialog; the work, and
  // with it the busy state, starts with the yes.
  const confirmed = (title: string, question: string, act: () => Promise<void>, success: string) => {
    // A failing act skips the success message and the poll.
    const actAndTell = async () => {
      await act()
      showFastMessage(success)
      void dispatch(pollRemoteRequest())
    }
    return { disabled: isBusy, onClick: () => dispatch(dialogConfirm(title, question, () => run(actAndTell))) }
  }
  // Needs no confirmation, since the question it opens has its own confirming button. The id has
  // to be that of the selected order, or the question closes itself at once.
  const opens = (modal: Food99ModalField) => ({
    disabled: isBusy,
    onClick: () => dispatch(updateFood99ManagerScene({ [modal]: orderId })),
  })
  return (
    <>
      <ActionButton
        text="Imprimir pedido"
        icon="print"
        onClick={() => printFood99Order(food99, orderId).catch(showOrderFailure)}
      />
      {awaitsConfirmation(row) && (
        <ActionButton
          text="Confirmar pedido"
          icon="thumbs-up"
          color="success"
          {...confirmed(
            'Confirmar pedido',
            `Deseja confirmar o pedido ${number} na 99Food?`,
            () => food99.confirmOrder(orderId),
            'Pedido confirmado na 99Food.',
          )}
        />
      )}
      {status === 'CONFIRMED' && (
        <ActionButton
          text="Pronto"
          icon="box"
          color="primary"
          {...confirmed(
            'Pedido pronto',
            `Deseja informar que o pedido ${number} está separado e pronto?`,
            () => food99.readyOrder(orderId),
            'Pedido informado como pronto.',
          )}
        />
      )}
      {isInStore && deliverytype === MERCHANT && (
        <ActionButton
          text="Entregue"
          icon="motorcycle"
          color="primary"
          {...confirmed(
            'Pedido entregue',
            `Deseja informar que o pedido ${number} foi entregue ao consumidor?`,
            () => food99.deliveredOrder(orderId),
            'Entrega informada à 99Food.',
          )}
        />
      )}
      {deliverytype === FOOD99 && row.cashondelivery && !isFinalStatus(status) && (
        <ActionButton
          text="Recebi o dinheiro"
          icon="money-bill-wave"
          {...confirmed(
            'Recebimento em dinheiro',
            `Confirma que o entregador repassou o dinheiro do pedido ${number}?`,
            () => food99.payConfirmOrder(orderId),
            'Recebimento confirmado na 99Food.',
          )}
        />
      )}
      {(status === 'NEW' || isInStore) && (
        <ActionButton text="Cancelar pedido" icon="thumbs-down" {...opens('orderIdToCancel')} />
      )}
      {hasPendingCancelRequest(row) && (
        <ActionButton
          text="Responder cancelamento"
          icon="envelope-open-text"
          color="danger"
          {...opens('orderIdToAnswerCancellation')}
        />
      )}
      {hasPendingRefundRequest(row) && (
        <ActionButton
          text="Responder reembolso"
          icon="hand-holding-dollar"
          color="warning"
          {...opens('orderIdToAnswerRefund')}
        />
      )}
      {isInStore && <ActionButton text="Cancelar itens" icon="minus" {...opens('orderIdToCancelItems')} />}
      <GenerateDocumentButton integration={food99} row={row} number={number} />
      {isDocumentedElsewhere(row) && <p className="empty">Cupom emitido em outro caixa</p>}
      {storedDocument && <PrintDocumentButton iddocument={storedDocument} number={number} />}
      <ReloadButton text="Recarregar detalhes" reload={() => food99.updateOrderDetail(orderId)} />
      {!isFinalStatus(status) && (
        <CheckStatusButton
          {...{ row, number }}
          words={WORDS}
          resolve={() => resolveFood99Order(food99, row)}
          conclude={() => concludeFood99Order(food99, orderId)}
        />
      )}
    </>
  )
}

/** The document's id once it was found on this terminal. */
function useStoredDocument(iddocument: string | null | undefined): string | null {
  // Holds the id that was found and not just a yes, so that it can be compared with the one asked
  // for now.
  const [found, setFound] = useState<string | null>(null)
  // A missing document and a failed read both give null: the coupon then simply can't be printed
  // here.
  useEffect(() => {
    if (!iddocument) return
    db.document.get(iddocument).then(
      document => setFound(document ? iddocument : null),
      () => setFound(null),
    )
  }, [iddocument])
  // After a change from order A to B the state still holds A's id until B's lookup ends. The
  // comparison gives null meanwhile, so A's coupon can't be printed from B's actions.
  return found === iddocument ? found : null
}
