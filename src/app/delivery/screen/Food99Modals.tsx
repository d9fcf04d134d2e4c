/** The questions behind the 99Food actions that need more than a yes. Each is open while its field names an order. */

import { type ComponentType, useCallback, useEffect, useState } from 'react'
import { Button } from '@/core/kit/Button'
import { Modal, type ModalProps } from '@/core/kit/Modal'
import { NumberField } from '@/core/kit/NumberField'
import { SelectField } from '@/core/kit/SelectField'
import { TextField } from '@/core/kit/TextField'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { useAppDispatch, useAppState } from '@/core/store'
import type { Food99CancellationReason, Food99Integration } from '@/delivery/food99/Food99Integration'
import { formatFood99Quantity } from '@/delivery/food99/labels'
import { normalizeFood99Order } from '@/delivery/food99/normalizeFood99Order'
import { parseRequest } from '@/delivery/order/customerRequests'
import { updateFood99ManagerScene } from '@/delivery/order/refreshOrderList'
import { formatMoney } from '@/helper/Function/numbers'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'
import type { Food99OrderRecord } from '@/type/database'
import { useFood99 } from './useIntegration'
import { showOrderFailure, useWork } from './useWork'

/** "Outro motivo" must be described. */
const REASON_TO_DESCRIBE = '1080'

/**
 * The value goes to cancelItems as it is, once for the whole request and not per item; 0 is the
 * initial choice.
 */
const SOLD_OUT_CHOICES = [
  { value: 0, label: 'Não mexer no catálogo' },
  { value: 1, label: 'Marcar sem estoque hoje' },
  { value: 2, label: 'Marcar sem estoque definitivamente' },
]

/**
 * What OpenQuestion hands to whichever question is open. The row is the selected order and is
 * never null here.
 */
interface QuestionProps {
  food99: Food99Integration
  row: Food99OrderRecord
  /**
   * True while an answer is on its way; the questions disable their sending buttons by it, so that
   * an answer isn't sent twice.
   */
  isSending: boolean
  /** Sends the answer, and closes once it was taken. */
  send: (answer: () => Promise<void>, success: string) => void
  /**
   * Clears the question's field in the store, which unmounts it and drops what was typed.
   */
  close: () => void
}

/**
 * Maps each field of the scene state to the question it opens. A new question needs an entry here
 * and a field of the same name in SceneFood99Manager that holds an order's id.
 */
const MODALS = {
  orderIdToCancel: Food99CancelOrderModal,
  orderIdToCancelItems: Food99CancelItemsModal,
  orderIdToAnswerCancellation: Food99AnswerCancellationModal,
  orderIdToAnswerRefund: Food99AnswerRefundModal,
} satisfies Record<string, ComponentType<QuestionProps>>
export type Food99ModalField = keyof typeof MODALS
/**
 * The order of the keys decides which question shows when several fields are set: the first one,
 * and the next after that one is closed.
 */
const FIELDS = Object.keys(MODALS) as Food99ModalField[]

/**
 * The key joins field and order, so another order or question mounts afresh: reasons, amounts and
 * text entered for one order can't be sent for the next.
 */
export function Food99Modals() {
  const scene = useAppState(state => state.SceneFood99Manager)
  const field = FIELDS.find(name => scene[name])
  const orderId = field && scene[field]
  return field && orderId ? <OpenQuestion key={`${field} ${orderId}`} field={field} orderId={orderId} /> : null
}

/**
 * Holds what the questions share: finding the order, sending and closing. The order comes from the
 * current selection and not from the database, so a question lasts only as long as its order stays
 * selected.
 */
function OpenQuestion({ field, orderId }: { field: Food99ModalField; orderId: string }) {
  const dispatch = useAppDispatch()
  const food99 = useFood99()
  const selected = useAppState(state => state.SceneFood99Manager.selectedFood99Order)
  const row = selected?.idfood99order === orderId ? selected : null
  const [isSending, run] = useWork()
  const close = useCallback(() => dispatch(updateFood99ManagerScene({ [field]: null })), [dispatch, field])
  // The order may leave the list while its question is open.
  useEffect(() => {
    // Clears the field as well as hiding the question; otherwise it would reappear as soon as the
    // order was selected again.
    if (!row) close()
  }, [row, close])
  if (!food99 || !row) return null

  // The steps run in sequence. When the answer fails, the message, the poll and the closing are
  // skipped, so the question stays open with its input for another try.
  const send: QuestionProps['send'] = (answer, success) =>
    run(async () => {
      await answer()
      showFastMessage(success)
      // Not awaited: the question closes without waiting for the poll.
      void dispatch(pollRemoteRequest())
      close()
    })
  const Question = MODALS[field]
  return <Question {...{ food99, row, isSending, send, close }} />
}

/**
 * The common frame: each question adds its own buttons after "Voltar", which also answers to
 * Escape and leaves without sending.
 */
function QuestionModal({ close, footer, ...modal }: Omit<ModalProps, 'show'> & Pick<QuestionProps, 'close'>) {
  const buttons = (
    <>
      <Button text="Voltar" icon="undo" hotkey="Escape" onClick={close} />
      {footer}
    </>
  )
  return <Modal show className="OrderQuestion" footer={buttons} {...modal} />
}

/**
 * The empty first option matches the initial reason id '', so no reason looks chosen before the
 * user picks one.
 */
const toOptions = (reasons: readonly { id: string; description: string }[]) => [
  { value: '', label: '' },
  ...reasons.map(({ id, description }) => ({ value: id, label: description })),
]

/**
 * Loads the reasons for this order and its delivery type first, and shows nothing until they are
 * there. Confirming needs one of the loaded reasons, and for REASON_TO_DESCRIBE a text as well.
 */
function Food99CancelOrderModal({ food99, row, isSending, send, close }: QuestionProps) {
  const { idfood99order: orderId, deliverytype } = row
  // Empty means still loading. An empty answer is turned into an error below, so the form never
  // opens without a reason to choose.
  const [reasons, setReasons] = useState<Food99CancellationReason[]>([])
  const [reasonId, setReasonId] = useState('')
  const [text, setText] = useState('')
  // Runs again when one of its dependencies changes, which is why close has to be a stable
  // callback: a new one on each render would fetch the reasons again and again.
  useEffect(() => {
    const load = async () => {
      const loaded = await food99.fetchCancellationReasons(orderId, deliverytype)
      if (!loaded.length) throw new Error('A 99Food não devolveu motivos de cancelamento para este pedido.')
      setReasons(loaded)
    }
    // Without reasons there is nothing to confirm, so a failed load reports the error and closes
    // the question.
    load().catch(error => {
      showOrderFailure(error)
      close()
    })
  }, [food99, orderId, deliverytype, close])
  if (!reasons.length) return null

  const chosen = reasons.find(reason => reason.id === reasonId)
  // The text is compared trimmed: with reason '1080' and a text of spaces the button stays
  // disabled, while with another reason the text may be empty.
  const needsText = reasonId === REASON_TO_DESCRIBE
  // Number('') would give 0, but the button is disabled while no loaded reason is chosen, so that
  // isn't sent.
  const cancel = () => food99.cancelOrder(orderId, Number(reasonId), text.trim(), chosen?.description)
  const footer = (
    <Button
      text="Confirmar cancelamento"
      icon="thumbs-down"
      color="danger"
      disabled={isSending || !chosen || (needsText && !text.trim())}
      onClick={() => send(cancel, 'Cancelamento enviado à 99Food.')}
    />
  )
  return (
    <QuestionModal title="Motivo do cancelamento" {...{ close, footer }}>
      <SelectField
        autoFocus
        label="Informe abaixo o motivo do cancelamento"
        value={reasonId}
        options={toOptions(reasons)}
        onChange={setReasonId}
      />
      <TextField
        rows={3}
        label={needsText ? 'Descreva o motivo (obrigatório)' : 'Observação para o consumidor (opcional)'}
        value={text}
        onChange={setText}
      />
    </QuestionModal>
  )
}

/**
 * Lists the items that can be cancelled, takes an amount for each and sends the lines with a valid
 * amount in one request.
 */
function Food99CancelItemsModal({ food99, row, isSending, send, close }: QuestionProps) {
  // Keyed by the line's id and not by the product's code, so that two lines of the same product
  // keep separate amounts. An untouched line has no entry.
  const [amounts, setAmounts] = useState<Record<string, number | ''>>({})
  const [soldOut, setSoldOut] = useState(0)
  // An item without a line id or an external code is left out, since the request names both. The
  // limit is at least 1, so an amount of 0.5 can still be cancelled as one whole unit.
  const lines = normalizeFood99Order(row.detail, row).items.flatMap(item =>
    item.lineId && item.externalCode
      ? [{ item, mduId: item.lineId, appItemId: item.externalCode, most: Math.max(item.amount, 1) }]
      : [],
  )
  // Keeps the lines with an amount from 1 to their limit. With a limit of 3, an entry of 2 is sent
  // and 4 is dropped; an emptied field counts as 0 and an untouched one as NaN, which fails both
  // comparisons. With no line left the button is disabled.
  const toCancel = lines.flatMap(({ appItemId, mduId, most }) => {
    const cancelAmount = Number(amounts[mduId])
    return cancelAmount >= 1 && cancelAmount <= most ? [{ appItemId, mduId, cancelAmount }] : []
  })
  const cancel = () => food99.cancelItems(row.idfood99order, toCancel, soldOut)
  const footer = (
    <Button
      text="Cancelar itens"
      icon="minus"
      color="danger"
      disabled={isSending || !toCancel.length}
      onClick={() => send(cancel, 'Cancelamento de itens enviado à 99Food.')}
    />
  )
  return (
    <QuestionModal title="Cancelar itens do pedido" size="lg" {...{ close, footer }}>
      <p>
        Informe a quantidade a cancelar em cada item (0 = mantém). A 99Food recalcula o pedido e o PDV recebe a versão
        atualizada em seguida.
      </p>
      {lines.length === 0 && <p>Nenhum item deste pedido pode ser cancelado por aqui.</p>}
      {lines.map(({ item, mduId, most }) => (
        <div key={mduId} className="line">
          <p>
            <b>{item.name}</b>
            <br />
            {formatFood99Quantity(item)} · {formatMoney(item.totalPrice)}
          </p>
          <NumberField
            whole
            label="Quantidade a cancelar"
            placeholder="0"
            min={0}
            max={most}
            value={amounts[mduId]}
            onChange={amount => setAmounts({ ...amounts, [mduId]: amount })}
          />
        </div>
      ))}
      <SelectField
        label="Produto no catálogo da 99Food"
        value={soldOut}
        options={SOLD_OUT_CHOICES}
        onChange={setSoldOut}
      />
    </QuestionModal>
  )
}

/**
 * Both answers take the same path and differ only in the flag and the message. The text is
 * optional for either.
 */
function Food99AnswerCancellationModal({ food99, row, isSending, send, close }: QuestionProps) {
  const [text, setText] = useState('')
  const answer = (accept: boolean) =>
    send(
      () => food99.answerCancellation(row.idfood99order, accept, text.trim()),
      `Cancelamento ${accept ? 'aceito' : 'recusado'}.`,
    )
  const footer = (
    <>
      <Button text="Recusar" icon="thumbs-down" color="danger" disabled={isSending} onClick={() => answer(false)} />
      <Button
        text="Aceitar cancelamento"
        icon="thumbs-up"
        color="success"
        disabled={isSending}
        onClick={() => answer(true)}
      />
    </>
  )
  return (
    <QuestionModal title="Consumidor pediu o cancelamento" size="lg" {...{ close, footer }}>
      <p>
        O consumidor pediu o cancelamento deste pedido. Ao aceitar, o pedido é cancelado na 99Food; ao recusar, o pedido
        segue normalmente.
      </p>
      <TextField rows={3} label="Motivo da resposta (opcional)" value={text} onChange={setText} />
    </QuestionModal>
  )
}

/**
 * Refusing needs a text, accepting doesn't. The reason from the list is optional even for a
 * refusal, and whatever was entered goes along with either answer.
 */
function Food99AnswerRefundModal({ food99, row, isSending, send, close }: QuestionProps) {
  const [reasonId, setReasonId] = useState('')
  const [text, setText] = useState('')
  // The reasons come from the consumer's stored request, not from a new fetch. If it has none, the
  // list isn't shown and the reason id is sent as ''.
  const { reasons } = parseRequest(row.refundrequest)
  const answer = (accept: boolean) =>
    send(
      () => food99.answerRefund(row.idfood99order, accept, reasonId, text.trim()),
      `Reembolso ${accept ? 'aceito' : 'recusado'}.`,
    )
  const footer = (
    <>
      <Button
        text="Recusar reembolso"
        icon="thumbs-down"
        color="danger"
        disabled={isSending || !text.trim()}
        onClick={() => answer(false)}
      />
      <Button
        text="Aceitar reembolso"
        icon="thumbs-up"
        color="success"
        disabled={isSending}
        onClick={() => answer(true)}
      />
    </>
  )
  return (
    <QuestionModal title="Consumidor pediu reembolso" size="lg" {...{ close, footer }}>
      <p>O consumidor pediu o reembolso deste pedido. Para recusar, descreva o motivo da recusa.</p>
      {reasons.length > 0 && (
        <SelectField
          label="Motivo da recusa (lista da 99Food)"
          value={reasonId}
          options={toOptions(reasons)}
          onChange={setReasonId}
        />
      )}
      <TextField rows={3} label="Descreva o motivo (obrigatório para recusar)" value={text} onChange={setText} />
    </QuestionModal>
  )
}
