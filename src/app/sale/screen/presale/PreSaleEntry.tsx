/*
 * Draws one presale of the manager as a button with its head, details and total. A click runs
 * `choose`, which puts the presale into the sale state and, on the second click of a double click,
 * sends the confirm key as the keyboard would. The entry is memoized, so a new selection redraws
 * only entries whose `isSelected` changes, as long as the presale objects stay the same. It takes
 * no focus, by Tab or by mouse.
 */
import { type MouseEvent, memo } from 'react'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { dateLibrary, parseCloudDate } from '@/helper/Function/dates'
import { formatMoney } from '@/helper/Function/numbers'
import { capitalize } from '@/helper/Function/text'
import { formatForecastDate } from '@/order/rules/forecastDate'
import { parseYesFlag } from '@/order/rules/orderSettings'
import { getPreSaleType } from '@/order/rules/preSaleBill'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { HelperSettings } from '@/type/HelperSettings'
import type { PreSale } from '@/type/SceneSale'
import { PRESALETYPE_DEFAULT, PRESALETYPE_DELIVERY, STATUS_MANAGING_PRESALE } from '@/type/sale'
import { useManagedWords } from './useManagedWords'

/** One presale of the manager, as a row or as a card. A click selects it, a double click opens it. */
export const PreSaleEntry = memo(({ preSale, isSelected }: { preSale: PreSale; isSelected: boolean }) => {
  const dispatch = useAppDispatch()
  // Completes the words "Abert" and "Fechad" below.
  const { ending } = useManagedWords()
  const settings = useAppState(state => state.HelperSettings.presale)
  const isOpen = preSale.status === 'open'
  const created = parseCloudDate(preSale.creation)
  // A presale without a quantity reads "0 itens".
  const count = preSale.totalquantity ?? 0
  return (
    <button
      type="button"
      className={`PreSaleEntry ${isOpen ? 'open' : 'closed'}`}
      aria-current={isSelected}
      tabIndex={-1}
      onMouseDown={event => event.preventDefault()}
      onClick={event => dispatch(choose(preSale, event))}
    >
      <span className="head">
        <strong>{preSale.identificator}</strong>
        {getPreSaleType(preSale) === PRESALETYPE_DEFAULT && <small>{`${isOpen ? 'Abert' : 'Fechad'}${ending}`}</small>}
      </span>
      <span className="details">
        {created && <small>{dateLibrary(created).format('DD/MM/YYYY [às] HH:mm:ss')}</small>}
        {describe(preSale, settings).map(text => (
          <span key={text}>{text}</span>
        ))}
      </span>
      <span className="foot">
        <strong>{formatMoney(preSale.totalpresale)}</strong>
        <small>{`${Math.round(count)} ${count === 1 ? 'item' : 'itens'}`}</small>
      </span>
    </button>
  )
})

function describe(preSale: PreSale, { activePlaceControl, placeTerm }: HelperSettings['presale']): string[] {
  const { place, pedizapid, forecastdeliverydate: forecast } = preSale
  // A delivery has no table or other place to name, even when places are in use.
  const hasPlace = activePlaceControl && preSale.presaletype !== PRESALETYPE_DELIVERY
  // In order of display; a part that does not apply is left falsy here.
  const texts = [
    hasPlace && place && `${capitalize(placeTerm)} ${place}`,
    preSale.devicename,
    preSale.customername,
    preSale.customerphone,
    pedizapid && `Pedizap: ${pedizapid}`,
    forecast &&
      `${parseYesFlag(preSale.instorepickup) ? 'Retirada' : 'Entrega'}: ${formatForecastDate(forecast, true)}`,
  ]
  // Drops the empty parts and then the duplicates. The texts serve as React keys, so they must be
  // unique: a device and a customer both called "Balcão" show one line.
  return [...new Set(texts.flatMap(text => text || []))]
}

/**
 * `detail` is the browser's count of clicks in a row.
 */
function choose(selectedPreSale: PreSale, { detail: clicks }: MouseEvent): AppThunk {
  return (dispatch, getState) => {
    // While a deletion is being confirmed, the presale that it names stays selected.
    if (getState().SceneSale.saleStatus !== STATUS_MANAGING_PRESALE) return
    // Must come before the key, so that confirming finds this presale selected.
    dispatch(updateSaleReducer({ selectedPreSale }))
    // A double click arrives as two click events, counted 1 and 2: the first selects, the second
    // opens. A third click does not confirm again.
    if (clicks === 2) dispatch(handleSaleKeyPress({ keyAction: 'CONFIRM' }))
  }
}
