/*
 * Shows the items of the selected presale, without the cancelled ones. `useSelectedItems` watches
 * the selection, asks the server for the lines and keeps them with the id they belong to. That id
 * tells whether the list on screen is still that of an earlier selection.
 */
import { useEffect, useRef, useState } from 'react'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { useAppState } from '@/core/store'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import { getUnitDecimals, isWeighedLine } from '@/helper/Function/product/units'
import { describePreSaleFailure, isAborted } from '@/order/portal/preSaleFailures'
import { readPreSaleItems } from '@/order/portal/readPreSaleAnswers'
import { server } from '@/sync/client/PortalClient'
import type { PreSaleProduct } from '@/type/SaleProduct'
import { PreSaleLineMakings } from './PreSaleLineMakings'
import { useManagedWords } from './useManagedWords'

export function PreSaleItemsPanel() {
  const { ofTheTerm } = useManagedWords()
  const identificator = useAppState(state => state.SceneSale.selectedPreSale?.identificator)
  const { lines, isFetching } = useSelectedItems()
  return (
    <section className="card PreSaleItemsPanel">
      <h2 className="card-title">{`Itens ${ofTheTerm} ${identificator ?? ''}`}</h2>
      <ul className="PreSaleLines" aria-busy={isFetching}>
        {lines
          .filter(line => !line.cancelled)
          .map(line => (
            <li key={line.idpresaleproduct ?? line.internal_uuid}>
              <div>
                <strong>{line.product_name}</strong>
                <small>{line.product_code}</small>
                <PreSaleLineMakings line={line} />
              </div>
              <div className="amounts">
                <strong>{formatMoney(line.totalproduct ?? line.total_product ?? line.price * line.quantity)}</strong>
                <small>{`${describeQuantity(line)} x ${formatMoney(line.price)}`}</small>
              </div>
            </li>
          ))}
      </ul>
    </section>
  )
}

function describeQuantity(line: PreSaleProduct): string {
  const { quantity, product_unit } = line
  // A unit with decimals of its own decides; if it has none, a weighed line still gets three, so
  // that 0.25 is not rounded to a whole number.
  const decimals = getUnitDecimals(product_unit) || (isWeighedLine(line) ? 3 : 0)
  return `${formatNumber(quantity, decimals)}${(product_unit || 'un').toLowerCase()}`
}

/** The items of the selected presale, read when another one is selected. */
function useSelectedItems() {
  const idpresale = useAppState(state => state.SceneSale.selectedPreSale?.idpresale)
  const presaletype = useAppState(state => state.SceneSale.preSaleType)
  const [shown, setShown] = useState({ idpresale: '', lines: [] as PreSaleProduct[] })
  // A ref and not a flag per call: going from A to B and back to A may find the first call for A
  // still running. The repeated one then brings null, and the first answer is accepted because A
  // is selected again.
  const selected = useRef<string>(undefined)
  useEffect(() => {
    if (!idpresale) return
    selected.current = idpresale
    // An answer counts while its presale is selected, also that of an earlier visit: an equal call is not sent twice.
    const show = (lines: PreSaleProduct[] | null) =>
      lines && selected.current === idpresale && setShown({ idpresale, lines })
    readLines(idpresale, presaletype).then(show, error => {
      // Enter came before the answer: the opening asks for the same lines, and takes this call's place.
      if (isAborted(error)) return
      // No message for a presale that has been left in the meantime.
      if (selected.current === idpresale) showFastMessage(describePreSaleFailure(error), 'danger')
      // An empty list under this id ends the fetching state and clears the lines of the presale
      // before.
      show([])
    })
    return () => {
      // Answers arriving after the selection is gone or the panel has closed are ignored.
      selected.current = undefined
    }
  }, [idpresale, presaletype])
  // The former lines stay, marked busy, until the new ones arrive. Without a selection the list is
  // empty at once and nothing counts as being fetched.
  return { lines: idpresale ? shown.lines : [], isFetching: Boolean(idpresale) && shown.idpresale !== idpresale }
}

/** Null while an equal call is on its way. */
async function readLines(idpresale: string, presaletype: string | null) {
  // The answer is `true` instead of data when an equal call is already running.
  const answer = await server.get('/presale/product/list', { idpresale, presaletype })
  return answer === true ? null : readPreSaleItems(answer.data).productList
}
