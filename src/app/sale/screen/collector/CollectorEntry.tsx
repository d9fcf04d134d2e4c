/*
 * Draws one pre-sale as a list item with two buttons. The large one shows number, place, customer,
 * the table's call and the count of products, and loads the pre-sale; the small one opens its menu
 * and works in either state. The settings supply the word for the place, and usePreSaleWords
 * supplies the term with its matching ending.
 */
import { memo } from 'react'
import { Button } from '@/core/kit/Button'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatQuantity } from '@/helper/Function/product/units'
import { capitalize } from '@/helper/Function/text'
import { loadPreSale } from '@/order/presale/loadPreSale'
import { showPreSaleMenu } from '@/order/presale/preSaleMenu'
import type { PreSale } from '@/type/SceneSale'
import { usePreSaleWords } from './usePreSaleWords'

/** So many fit beside the menu's button in the large letters. */
const LARGE_DIGITS = 3

/** One comanda of the waiter's list. A closed one opens only its menu. */
export const CollectorEntry = memo(({ preSale }: { preSale: PreSale }) => {
  const dispatch = useAppDispatch()
  const { term, ending } = usePreSaleWords()
  // An empty term falls back to 'local' as well, not just a missing one.
  const placeTerm = useAppState(state => state.HelperSettings.presale.placeTerm) || 'local'
  const { identificator, place, customername, servicerequesttype: call, servicerequestpeoplecount: people } = preSale
  // Whatever is not 'open' counts as closed, a missing status too, and disables the large button.
  const isClosed = preSale.status !== 'open'
  return (
    <li className="CollectorEntry">
      <button type="button" className="open" disabled={isClosed} onClick={() => dispatch(loadPreSale(preSale))}>
        <strong className={identificator && identificator.length > LARGE_DIGITS ? 'long' : undefined}>
          {identificator}
        </strong>
        {place && <span>{`${capitalize(placeTerm)} ${place}`}</span>}
        {customername && <span>{customername}</span>}
        {call === 'payment' && <b className="bill">{`Mesa pediu fechamento${people ? ` (${people} pessoas)` : ''}`}</b>}
        {call && call !== 'payment' && <b className="call">Mesa chamou atendimento</b>}
        <small>{describeCount(preSale.totalquantity ?? 0)}</small>
        {isClosed && <b className="closed">{`${term} fechad${ending}`}</b>}
      </button>
      <Button
        icon="ellipsis-vertical"
        color="light"
        aria-label={`Opções de ${identificator}`}
        keepsFocusAway
        onClick={() => dispatch(showPreSaleMenu(preSale))}
      />
    </li>
  )
})

/**
 * Exactly 1 takes the singular; 0 has words of its own, and a fraction such as 1.5 takes the
 * plural.
 */
function describeCount(count: number): string {
  if (count === 0) return 'Nenhum produto'
  return count === 1 ? '1 produto' : `${formatQuantity(count, null)} produtos`
}
