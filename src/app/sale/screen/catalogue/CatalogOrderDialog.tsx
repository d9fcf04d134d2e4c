/*
 * Shows the order for as long as the sale is in the status of listing presale products; closing it
 * sets the status back to waiting for a product. From here the guests call the waiter, ask for the
 * bill or divide the total, and each request for service carries the number of people chosen for
 * the division. A closed table leaves a single button in the footer, which asks for payment again.
 */
import { useState } from 'react'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import { isTableClosed, requestTableService, type ServiceType } from '@/order/table/callWaiter'
import { getActiveItems } from '@/sale/screen/selfCheckout/activeItems'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_LISTING_PRESALE_PRODUCTS, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { splitBill } from './billFigures'

export function CatalogOrderDialog() {
  const isShown = useAppState(state => state.SceneSale.saleStatus === STATUS_LISTING_PRESALE_PRODUCTS)
  // Kept here and not in OpenOrder, which is unmounted whenever the dialog closes: guests who
  // chose 4 people find 4 again when they open it the next time.
  const [people, setPeople] = useState(1)
  return isShown ? <OpenOrder people={people} onPeople={setPeople} /> : null
}

interface PartyProps {
  people: number
  onPeople: (people: number) => void
}

function OpenOrder({ people, onPeople }: PartyProps) {
  const dispatch = useAppDispatch()
  const isClosed = useAppState(isTableClosed)
  // The selector hands back the stored list itself and the filtering comes after it. Filtering
  // inside the selector could give a new array on each call, which would look like a change of
  // state.
  const lines = getActiveItems(useAppState(state => state.SceneSale.productList))
  // Taken from the sale and not added up from the lines below, so it is the same figure that
  // CatalogOrderButton shows.
  const total = useAppState(state => state.SceneSale.totalFinal)
  // Calling this only makes a click handler; the request goes out on the click, with the number of
  // people from the latest render.
  const call = (type: ServiceType) => () => dispatch(requestTableService(type, people))
  const close = () => dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
  const footer = isClosed ? (
    <Button text="Chamar garçom novamente" icon="bell-concierge" size="lg" onClick={call('payment')} />
  ) : (
    <>
      <Button text="Chamar garçom" color="light" icon="bell-concierge" size="lg" onClick={call('service')} />
      <Button
        text="Fechar mesa"
        color="light"
        icon="receipt"
        size="lg"
        disabled={lines.length === 0}
        onClick={call('payment')}
      />
      <Button text="Continuar pedindo" icon="utensils" size="lg" onClick={close} />
    </>
  )
  // The button with the cross stays on a closed table too. The footer then has no button to go on
  // ordering, and without the cross it would offer no way back to the menu.
  return (
    <Modal show size="lg" title="Seu pedido" className="CatalogOrderDialog" footer={footer}>
      <Button className="close" color="light" icon="times" aria-label="Voltar ao cardápio" onClick={close} />
      {isClosed && <p className="notice">A mesa está fechada. Aguarde o garçom para concluir o atendimento.</p>}
      {lines.length === 0 && <p className="notice">Seu pedido ainda está vazio.</p>}
      <ul>
        {lines.map((line, index) => (
          <li key={line.internal_uuid ?? index}>
            <span>
              <strong>{line.product_name}</strong>
              {formatNumber(line.quantity, 3)} {line.product_unit === 'KG' ? 'kg' : 'un.'}
            </span>
            <b>{formatMoney(line.price * line.quantity)}</b>
          </li>
        ))}
      </ul>
      <p className="total">
        Total <output>{formatMoney(total)}</output>
      </p>
      <BillSplit total={total} people={people} onPeople={onPeople} />
    </Modal>
  )
}

function BillSplit({ total, people, onPeople }: PartyProps & { total: number }) {
  // 10.00 among 3 people is 1000 cents: a share of 3.33 and 3.34 for the last, so the extra
  // sentence appears. Among 4 both are 2.50 and it does not. The minus button is disabled at 1,
  // which keeps the division from reaching zero people.
  const { share, last } = splitBill(total, people)
  return (
    <div className="BillSplit">
      <div>
        Dividir igualmente entre
        <div className="people">
          <Button
            color="light"
            icon="minus"
            aria-label="Menos pessoas"
            disabled={people === 1}
            onClick={() => onPeople(people - 1)}
          />
          <b>
            {people} {people === 1 ? 'pessoa' : 'pessoas'}
          </b>
          <Button color="light" icon="plus" aria-label="Mais pessoas" onClick={() => onPeople(people + 1)} />
        </div>
      </div>
      <div className="share">
        <b>{formatMoney(share)} por pessoa</b>
        {last !== share && `A última pessoa fica com ${formatMoney(last)}.`}
      </div>
    </div>
  )
}
