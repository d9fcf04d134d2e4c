/*
 * Lets the waiter change number, place and customer name of the selected pre-sale. The dialog
 * exists while the sale has the edit status and a pre-sale is selected; the form keeps its own
 * copy of the values until confirming hands them to movePreSale, and cancelling drops them.
 */
import { useState } from 'react'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch, useAppState } from '@/core/store'
import { capitalize, escapeHtml } from '@/helper/Function/text'
import { movePreSale } from '@/order/presale/movePreSale'
import { leavePreSaleMenu } from '@/order/presale/preSaleMenu'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import type { PreSale } from '@/type/SceneSale'
import { STATUS_SHOWING_PRESALE_EDIT } from '@/type/sale'
import { usePreSaleWords } from './usePreSaleWords'

export function PreSaleEditDialog() {
  const preSale = useAppState(
    ({ SceneSale }) => SceneSale.saleStatus === STATUS_SHOWING_PRESALE_EDIT && SceneSale.selectedPreSale,
  )
  // The key gives another pre-sale a fresh form; without it the fields would keep what was typed
  // for the one before.
  return preSale ? <EditForm key={preSale.idpresale} preSale={preSale} /> : null
}

function EditForm({ preSale }: { preSale: PreSale }) {
  const dispatch = useAppDispatch()
  const { Term } = usePreSaleWords()
  const { activePlaceControl, placeTerm } = useAppState(state => state.HelperSettings.presale)
  // Missing values become empty text, which the fields need. The state is read once, so a refresh
  // of the list does not overwrite what is being typed.
  const [identificator, setIdentificator] = useState(preSale.identificator ?? '')
  // Kept even when place control is off and its field is hidden, so confirming then sends the
  // place unchanged.
  const [place, setPlace] = useState(preSale.place ?? '')
  const [customername, setCustomerName] = useState(preSale.customername ?? '')
  return (
    <StatusDialog
      status={STATUS_SHOWING_PRESALE_EDIT}
      title={`${Term}: ${preSale.identificator}`}
      className="PreSaleForm"
      size="sm"
      cancelText="Voltar"
      onCancel={() => dispatch(leavePreSaleMenu())}
      confirmDisabled={!identificator.trim()}
      onConfirm={() => dispatch(movePreSale(preSale.idpresale, { identificator, customername, place }))}
    >
      <TextField label={escapeHtml(Term)} className="centered" value={identificator} onChange={setIdentificator} />
      {activePlaceControl && (
        <TextField label={escapeHtml(capitalize(placeTerm))} className="centered" value={place} onChange={setPlace} />
      )}
      <TextField label="Nome do cliente" value={customername} onChange={setCustomerName} />
    </StatusDialog>
  )
}
