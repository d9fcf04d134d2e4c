/*
 * Offers the actions that fit an iFood order's status, type and driver. Steps reported to iFood
 * ask for confirmation, share one busy flag and then fetch the outcome, since the row is not
 * edited here: the buttons change when the updated row arrives. Cancelling goes through its own
 * dialog, which asks for the reason. Coupon, reload and status check come from the shared order
 * actions.
 */
import { dialogConfirm } from '@/core/slices/dialogQueue'
import { useAppDispatch } from '@/core/store'
import { checkEventsAfterAction } from '@/delivery/ifood/checkNewEvents'
import { updateOrderDetail } from '@/delivery/ifood/fetchOrderDetail'
import { readIFoodDetail } from '@/delivery/ifood/IFoodOrderDetail'
import { printIFoodOrder } from '@/delivery/ifood/printIFoodOrder'
import { concludeIFoodOrder, resolveIFoodOrder } from '@/delivery/ifood/resolveIFoodOrder'
import { isFinalStatus } from '@/delivery/order/listOrders'
import { refreshIFoodOrderList } from '@/delivery/order/refreshOrderList'
import { escapeHtml } from '@/helper/Function/text'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'
import type { IFoodOrderRecord } from '@/type/database'
import { ActionButton, CheckStatusButton, GenerateDocumentButton, ReloadButton } from './orderActions'
import { PrintDocumentButton } from './PrintDocumentButton'
import { useIFood } from './useIntegration'
import { showOrderFailure, useWork } from './useWork'

/**
 * Pieces of the sentences that CheckStatusButton builds: `source` gives "O iFood confirmou que
 * este pedido foi concluído." and `at` ends "Este pedido continua em andamento no iFood."
 */
const WORDS = {
  marketplace: 'O iFood',
  source: 'O iFood',
  at: 'no iFood',
  unknown: 'O iFood não tem mais este pedido.',
}

export function IFoodOrderActions({ row }: { row: IFoodOrderRecord }) {
  const dispatch = useAppDispatch()
  const ifood = useIFood()
  const [isBusy, run] = useWork()
  // Must stay below the hooks, which have to run in the same order on each render.
  if (!ifood) return null

  // A confirmed driver opens 'Pronto para retirar' to a delivery order and keeps the request for a
  // driver disabled. That button sets `disabled` after spreading the shared props, so its own
  // value wins.
  const { idifoodorder: orderId, status, iddocument, externaldriver_confirmed: hasDriver } = row
  const { displayId, orderType } = readIFoodDetail(row.detail)
  // Escaped once here, because the questions and the shared buttons below use it as markup.
  const number = `<b>${escapeHtml(displayId)}</b>`
  // A CONFIRMED delivery order without a driver gets 'Iniciar preparo' and 'Saiu para entrega'.
  // Once preparation has started the first one goes, and with a confirmed driver 'Pronto para
  // retirar' joins.
  const isInKitchen = status === 'CONFIRMED' || status === 'PREPARATION_STARTED'
  const isToDeliver = isInKitchen && orderType === 'DELIVERY'

  /** The new status comes as an event, or as the Portal's next request. */
  const confirmed = (title: string, question: string, act: () => Promise<void>) => ({
    disabled: isBusy,
    onClick: () => {
      // The outcome is asked for only after the action has succeeded; a failure skips that step
      // and is passed on to run.
      const actAndListen = async () => {
        await act()
        await (ifood.isCloudManaged() ? dispatch(pollRemoteRequest()) : checkEventsAfterAction(ifood))
      }
      // The work starts inside the confirmation, so the buttons are not blocked while the question
      // is open.
      dispatch(dialogConfirm(title, question, () => run(actAndListen)))
    },
  })
  // Catches its own failure and is not awaited, so a printer problem after confirming does not
  // make the confirmation itself look failed.
  const printTicket = () => void printIFoodOrder(ifood, orderId).catch(showOrderFailure)
  const confirmOrder = async () => {
    // Confirming comes first: when iFood refuses, no ticket is printed.
    await ifood.apiConfirmOrder(orderId)
    if (ifood.settings.autoPrintOrderOnConfirm) printTicket()
  }
  const reload = async () => {
    // The detail is updated before the list is refreshed, so that the refresh can pick it up.
    await updateOrderDetail(ifood, orderId)
    await dispatch(refreshIFoodOrderList())
  }
  return (
    <>
      <ActionButton text="Imprimir pedido" icon="print" onClick={printTicket} />
      {status === 'PLACED' && (
        <ActionButton
          text="Confirmar pedido"
          icon="thumbs-up"
          color="success"
          {...confirmed('Confirmar pedido', `Deseja confirmar o pedido ${number}?`, confirmOrder)}
        />
      )}
      {!isFinalStatus(status) && (
        <ActionButton
          text="Cancelar pedido"
          icon="thumbs-down"
          onClick={() => ifood.dialogRequestCancellation(orderId)}
        />
      )}
      {status === 'CONFIRMED' && (
        <ActionButton
          text="Iniciar preparo"
          icon="fire-burner"
          color="primary"
          {...confirmed('Iniciar preparo', `Deseja informar que o pedido ${number} está sendo preparado?`, () =>
            ifood.apiStartPreparation(orderId),
          )}
        />
      )}
      {isInKitchen && (orderType === 'TAKEOUT' || hasDriver) && (
        <ActionButton
          text="Pronto para retirar"
          icon="box"
          color="primary"
          {...confirmed('Pronto para retirar', `Deseja informar que o pedido ${number} está pronto para retirar?`, () =>
            ifood.apiReadyToPickup(orderId),
          )}
        />
      )}
      {isToDeliver && row.externaldriver_available && (
        <ActionButton
          text={hasDriver ? 'Entregador já solicitado' : 'Solicitar entregador'}
          icon="user-tag"
          {...confirmed(
            'Solicitar entregador',
            `Deseja solicitar um entregador parceiro iFood para o pedido ${number}?`,
            () => ifood.apiRequestDriver(orderId),
          )}
          disabled={isBusy || hasDriver}
        />
      )}
      {isToDeliver && (
        <ActionButton
          text="Saiu para entrega"
          icon="motorcycle"
          color="primary"
          {...confirmed(
            'Informar saída para entrega',
            `Deseja informar que o pedido ${number} saiu para entrega?`,
            () => ifood.apiDispatch(orderId),
          )}
        />
      )}
      <GenerateDocumentButton integration={ifood} row={row} number={number} />
      {iddocument && <PrintDocumentButton iddocument={iddocument} number={number} />}
      <ReloadButton text="Recarregar detalhes do iFood" reload={reload} />
      <CheckStatusButton
        {...{ row, number }}
        words={WORDS}
        resolve={() => resolveIFoodOrder(ifood, row)}
        conclude={() => concludeIFoodOrder(ifood, orderId)}
      />
    </>
  )
}
