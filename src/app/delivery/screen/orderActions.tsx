/** The actions that are the same for the orders of both marketplaces. */

import { Button, type ButtonProps } from '@/core/kit/Button'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogConfirm } from '@/core/slices/dialogQueue'
import { useAppDispatch, useAppState } from '@/core/store'
import { generateDocument } from '@/delivery/billing/generateDocument'
import type { OrderRow } from '@/delivery/order/listOrders'
import type { MarketplaceIntegration } from '@/delivery/order/MarketplaceIntegration'
import { CONCLUDE_AFTER_HOURS, getAgeInHours, type OrderState } from '@/delivery/order/stuckOrders'
import { safeStringify } from '@/helper/Function/json'
import { isCounter } from '@/type/saleModels'
import { useWork } from './useWork'

/**
 * Younger orders get no 'Verificar status' button.
 */
const CHECK_FROM_HOURS = 3

export function ActionButton(props: ButtonProps) {
  // The caller's props come last and override these defaults, as `color="success"` does for
  // confirming an iFood order.
  return <Button block align="left" color="light" keepsFocusAway {...props} />
}

interface GenerateDocumentProps {
  integration: MarketplaceIntegration
  row: OrderRow
  /** As markup. */
  number: string
}

/** For an order without a coupon. Only a counter makes one: the sale may open there, to be paid or corrected. */
export function GenerateDocumentButton({ integration, row, number }: GenerateDocumentProps) {
  const dispatch = useAppDispatch()
  const isAtCounter = useAppState(state => isCounter(state.HelperSettings.general))
  // Only CANCELLED is excluded by status, so a concluded order without a coupon can still get one.
  if (!isAtCounter || row.iddocument || row.status === 'CANCELLED') return null

  const ask = () => {
    // The click and the confirmation are logged separately, so the log tells a question that was
    // dismissed from a coupon that was really requested.
    integration.log(`Clicou no botão de gerar cupom fiscal: ${safeStringify(row)}`)
    dispatch(
      dialogConfirm('Gerar cupom fiscal', `Deseja gerar o cupom fiscal do pedido ${number}?`, () => {
        integration.log(`Confirmou a geração do cupom fiscal: ${safeStringify(row)}`)
        return dispatch(generateDocument(row))
      }),
    )
  }
  return <ActionButton text="Gerar cupom fiscal" icon="receipt" onClick={ask} />
}

export function ReloadButton({ text, reload }: { text: string; reload: () => Promise<unknown> }) {
  const [isBusy, run] = useWork()
  // The success message waits for the reload; when that fails the message is skipped and the
  // failure goes to run.
  const reloadAndTell = async () => {
    await reload()
    showFastMessage('Detalhes do pedido atualizados com sucesso!')
  }
  return (
    <ActionButton
      text={text}
      icon="arrows-rotate"
      loading={isBusy}
      disabled={isBusy}
      onClick={() => run(reloadAndTell)}
    />
  )
}

interface CheckStatusProps {
  row: OrderRow
  number: string
  /**
   * The caller supplies both marketplace steps: `resolve` finds out what became of the order, and
   * `conclude` closes it here once the operator agrees.
   */
  resolve: () => Promise<OrderState>
  conclude: () => Promise<void>
  /** The marketplace and who answers for it, as they begin a sentence, and where the order goes on. */
  words: { marketplace: string; source: string; at: string; unknown: string }
}

/** For an order that has been there for hours: asks what became of it. */
export function CheckStatusButton({ row, number, resolve, conclude, words }: CheckStatusProps) {
  const dispatch = useAppDispatch()
  const [isBusy, run] = useWork()
  // With an age of 2.9 hours there is no button, and from 3 hours on there is. The age is read on
  // rendering, so the button appears with the next render after that. The return stays below the
  // hooks, which must run each time.
  if (getAgeInHours(row) < CHECK_FROM_HOURS) return null

  const check = async () => {
    const { status, concludedBySystem, stillOpen, unavailable } = await resolve()
    const { marketplace, source, at, unknown } = words
    // Has to come before the plain CONCLUDED test: the status is the same, but here the system
    // closed the order, and the next message would claim that the marketplace confirmed it.
    if (concludedBySystem && status === 'CONCLUDED') {
      return showFastMessage(
        `${marketplace} não tem mais este pedido: ele foi encerrado pelo sistema e saiu dos pedidos em andamento.`,
      )
    }
    if (status === 'CONCLUDED') return showFastMessage(`${source} confirmou que este pedido foi concluído.`)
    if (status === 'CANCELLED') return showFastMessage(`${source} informou que este pedido foi cancelado.`, 'warning')
    if (stillOpen) return showFastMessage(`Este pedido continua em andamento ${at}.`, 'info')
    // No final status, not open and not known to be unavailable: the question got no answer, so
    // the operator is asked to try later. Past this point the marketplace no longer knows the
    // order.
    if (!unavailable) {
      return showFastMessage(
        'Não foi possível consultar o status do pedido agora. Tente novamente em alguns minutos.',
        'error',
      )
    }
    // An order that is too young is only explained, not closed. The age is read again at this
    // moment, and an order of exactly CONCLUDE_AFTER_HOURS already goes on to the question.
    if (getAgeInHours(row) < CONCLUDE_AFTER_HOURS) {
      return showFastMessage(
        `${unknown} Ele poderá ser encerrado no PDV depois de ${CONCLUDE_AFTER_HOURS} horas.`,
        'warning',
      )
    }
    // This text is markup: it holds a line break, and `number` must arrive already escaped.
    const question = `${source} não informa mais o status do pedido ${number}, por ser antigo.<br>Deseja encerrar este pedido no PDV para tirá-lo da lista de pedidos em andamento?`
    // The order is closed only when the operator confirms, and the message follows only when
    // `conclude` has succeeded.
    dispatch(
      dialogConfirm('Encerrar pedido no PDV', question, () =>
        conclude().then(() => showFastMessage('Pedido encerrado no PDV.')),
      ),
    )
  }
  return (
    <ActionButton
      text="Verificar status"
      icon="rotate-right"
      loading={isBusy}
      disabled={isBusy}
      onClick={() => run(check)}
    />
  )
}
