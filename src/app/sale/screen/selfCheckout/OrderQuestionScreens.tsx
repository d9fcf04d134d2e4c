/*
 * Puts up to two questions about the order to the guest on his way to payment. An answer is
 * written into the sale and goToPayment is dispatched again, so that thunk, not these screens,
 * decides what follows. Going back returns the sale to product entry and clears the mark of the
 * question on show.
 */
import type { ReactNode } from 'react'
import { useAppDispatch, useAppState } from '@/core/store'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { setConsumptionTypeInNote } from '@/sale/engine/state/setConsumptionTypeInNote'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleChange } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { GuestScreen } from './GuestScreen'
import { Tile } from './Tile'

export function ConsumptionTypeScreen() {
  const answer = useAnswer()
  const note = useAppState(state => state.SceneSale.saleNote)
  // Makes a touch handler for one type. The answer has no field of its own: it is worked into the
  // sale's note, so the present note has to be passed along.
  const choose = (type: is.ConsumptionType) => () => answer({ saleNote: setConsumptionTypeInNote(type, note) })
  return (
    <OrderQuestion title="Onde será o consumo?" mark="consumptionTypeAsked">
      <Tile text="Consumo no local" onTouch={choose(is.CONSUMPTIONTYPE_ON_SITE)} />
      <Tile text="Para viagem" color="success" onTouch={choose(is.CONSUMPTIONTYPE_TAKE_AWAY)} />
    </OrderQuestion>
  )
}

export function PriorityTypeScreen() {
  const answer = useAnswer()
  return (
    <OrderQuestion title="Qual o tipo de atendimento?" mark="priorityTypeAsked">
      <Tile text="Normal" onTouch={() => answer({ salePriority: false })} />
      <Tile text="Prioritário" color="danger" onTouch={() => answer({ salePriority: true })} />
    </OrderQuestion>
  )
}

function useAnswer() {
  const dispatch = useAppDispatch()
  // The order matters: the answer must be in the store before goToPayment runs, since that thunk
  // gets no argument and can learn of it only from the state.
  return (answer: SaleChange) => {
    dispatch(updateSaleReducer(answer))
    dispatch(goToPayment())
  }
}

interface OrderQuestionProps {
  title: string
  /** Who goes back is asked again. */
  mark: 'consumptionTypeAsked' | 'priorityTypeAsked'
  children: ReactNode
}

function OrderQuestion({ title, mark, children }: OrderQuestionProps) {
  const dispatch = useAppDispatch()
  // The computed key clears one mark and leaves the other. For the priority question the change is
  // the waiting status plus priorityTypeAsked: false, so an answered consumption question stays
  // marked.
  const goBack = () => dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT, [mark]: false }))
  const back = <Tile text="Voltar" color="danger" icon="arrow-circle-left" onTouch={goBack} />
  return (
    <GuestScreen title={title} columns="repeat(3, 1fr)" tiles={back}>
      <div className="GuestChoices inRows">{children}</div>
    </GuestScreen>
  )
}
