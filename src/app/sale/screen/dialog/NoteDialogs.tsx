/*
 * Asks for two kinds of note, which keep their text in different places. The note of a product is
 * written to the sale state at each change, so confirmProductNote needs no argument and leaving
 * has to go through resetProduct. The note of the sale, with the forecast of a delivery, stays in
 * the component until it is confirmed, so cancelling has only the status to change.
 */
import { useState } from 'react'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch, useAppState } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { joinForecastDate, splitForecastDate } from '@/order/rules/forecastDate'
import { confirmProductNote } from '@/sale/item/confirmProductNote'
import { resetProduct } from '@/sale/item/resetProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  PRESALETYPE_DELIVERY,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_PRODUCT_NOTE,
  STATUS_WAITING_SALE_NOTE,
} from '@/type/sale'
import { StatusDialog } from './StatusDialog'
import './dialogs.css'

const NO_NOTE = 'Sem observações'

/** How the customer wants the product that is being entered, or a line that is there already. */
export function ProductNoteDialog() {
  const dispatch = useAppDispatch()
  const note = useAppState(state => state.SceneSale.productNote)
  // The product being entered goes before the chosen line. With neither, index -1 finds nothing
  // and the field gets no label.
  const name = useAppState(
    ({ SceneSale: { product, productList, selectedProductListIndex } }) =>
      product?.name ?? productList[selectedProductListIndex ?? -1]?.product_name,
  )
  return (
    <StatusDialog
      status={STATUS_WAITING_PRODUCT_NOTE}
      title="Observação do produto"
      onConfirm={() => dispatch(confirmProductNote())}
      onCancel={() => dispatch(resetProduct())}
    >
      <TextField
        label={name && escapeHtml(name)}
        placeholder={NO_NOTE}
        value={note}
        onChange={productNote => dispatch(updateSaleReducer({ productNote }))}
      />
    </StatusDialog>
  )
}

/** What there is to say about the whole sale. */
export function SaleNoteDialog() {
  const isOpen = useAppState(state => state.SceneSale.saleStatus === STATUS_WAITING_SALE_NOTE)
  // SaleNote is mounted only in this status, so its local state starts from the stored note and
  // forecast at each opening. Mounted all the time, it would keep the values of its first render
  // and bring back a text that was cancelled.
  return isOpen ? <SaleNote /> : null
}

function SaleNote() {
  const dispatch = useAppDispatch()
  const stored = useAppState(state => state.SceneSale.saleNote)
  const storedForecast = useAppState(state => state.SceneSale.deliveryForecast)
  const isDelivery = useAppState(state => state.SceneSale.preSaleType === PRESALETYPE_DELIVERY)
  const isPickup = useAppState(state => state.SceneSale.inStorePickup)
  // Confirming and cancelling both return to this status; without a last one, to the entry of
  // products.
  const saleStatus = useAppState(state => state.SceneSale.lastSaleStatus ?? STATUS_WAITING_PRODUCT)
  const [saleNote, setSaleNote] = useState(stored)
  // Split once, when the dialog opens. Each of the two fields hands the other's value along,
  // because setForecast replaces the whole object.
  const [{ date, time }, setForecast] = useState(() => splitForecastDate(storedForecast))
  // For a sale that is no delivery the spread of false adds no key, so the update leaves the
  // stored forecast out.
  const confirm = () =>
    dispatch(
      updateSaleReducer({
        saleNote,
        ...(isDelivery && { deliveryForecast: joinForecastDate(date, time) }),
        saleStatus,
      }),
    )
  return (
    <StatusDialog
      status={STATUS_WAITING_SALE_NOTE}
      title={isDelivery ? 'Observação e entrega' : 'Observações'}
      onConfirm={confirm}
      onCancel={() => dispatch(updateSaleReducer({ saleStatus }))}
    >
      <TextField aria-label="Observações" placeholder={NO_NOTE} rows={3} value={saleNote} onChange={setSaleNote} />
      {isDelivery && (
        <div className="DeliveryForecast">
          <TextField
            type="date"
            label={isPickup ? 'Retirada prevista (data)' : 'Entrega prevista (data)'}
            value={date}
            onChange={newDate => setForecast({ date: newDate, time })}
          />
          <TextField
            type="time"
            label="Horário (opcional)"
            value={time}
            onChange={newTime => setForecast({ date, time: newTime })}
          />
        </div>
      )}
    </StatusDialog>
  )
}
