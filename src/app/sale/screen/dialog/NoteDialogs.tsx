import { useState } from 'react'
import { useAppDispatch, useAppState } from '@/core'
import { StatusDialog } from '@/core/kit/StatusDialog'
import { TextField } from '@/core/kit/TextField'
import { updateSaleReducer } from '@/sale/engine'
import { confirmProductNote, resetProduct } from '@/sale/item'
import { STATUS_WAITING_PRODUCT, STATUS_WAITING_PRODUCT_NOTE, STATUS_WAITING_SALE_NOTE } from '@/type/sale'

const NO_NOTE = 'Sem observações'

/** How the customer wants the product that is being entered, or a line that is there already. */
export function ProductNoteDialog() {
  const dispatch = useAppDispatch()
  const note = useAppState(state => state.SceneSale.productNote)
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
        label={name}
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
  return isOpen ? <SaleNote /> : null
}

function SaleNote() {
  const dispatch = useAppDispatch()
  const stored = useAppState(state => state.SceneSale.saleNote)
  const saleStatus = useAppState(state => state.SceneSale.lastSaleStatus ?? STATUS_WAITING_PRODUCT)
  const [saleNote, setSaleNote] = useState(stored)
  return (
    <StatusDialog
      status={STATUS_WAITING_SALE_NOTE}
      title="Observações"
      onConfirm={() => dispatch(updateSaleReducer({ saleNote, saleStatus }))}
      onCancel={() => dispatch(updateSaleReducer({ saleStatus }))}
    >
      <TextField aria-label="Observações" placeholder={NO_NOTE} rows={3} value={saleNote} onChange={setSaleNote} />
    </StatusDialog>
  )
}
