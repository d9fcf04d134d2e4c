/*
 * Shows the waiter's open list and the ways into a pre-sale: a touch on an entry, the search, the
 * number pad or the plus button. The search text and the filtered list live in the SceneSale
 * state, so field, entries and hint follow the same values. A timer keeps fetching the list while
 * this screen is mounted, and the dialogs for menu, edit and merge lie over it.
 */
import { type KeyboardEvent, useEffect } from 'react'
import { navigateTo } from '@/core/history'
import { markKeyUsed } from '@/core/keyboard/keyRoad'
import { Button } from '@/core/kit/Button'
import { TextField } from '@/core/kit/TextField'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { filterPreSaleList, listPreSales, PRESALE_REFRESH_MS } from '@/order/portal/listPreSales'
import { loadPreSale } from '@/order/presale/loadPreSale'
import { askPreSaleIdentificator, openPreSaleByIdentificator } from '@/order/presale/openPreSaleByIdentificator'
import { STATUS_LISTING_PRESALES } from '@/type/sale'
import { CollectorEntry } from './CollectorEntry'
import { CollectorHeader } from './CollectorHeader'
import { PreSaleEditDialog } from './PreSaleEditDialog'
import { PreSaleMenuDialog } from './PreSaleMenuDialog'
import { PreSaleMergeDialog } from './PreSaleMergeDialog'
import { PreSaleNumpadPanel } from './PreSaleNumpadPanel'
import { usePreSaleWords } from './usePreSaleWords'

export function PreSaleCollectorList() {
  const dispatch = useAppDispatch()
  const { term, Term } = usePreSaleWords()
  // Bound to this component, so the fetching ends as soon as another screen takes the list's
  // place.
  useListRefresh()
  return (
    <>
      <CollectorHeader
        title={`${Term}s`}
        left={{ icon: 'house', label: 'Início', onClick: () => navigateTo('/Home') }}
        right={{ icon: 'plus', label: `Iniciar ${term}`, onClick: () => dispatch(askPreSaleIdentificator()) }}
      />
      <div className="PreSaleCollectorList">
        <section className="card">
          <SearchRow />
          <Entries />
        </section>
        <PreSaleNumpadPanel />
      </div>
      <PreSaleMenuDialog />
      <PreSaleEditDialog />
      <PreSaleMergeDialog />
    </>
  )
}

function useListRefresh() {
  const dispatch = useAppDispatch()
  // A new sale may begin without a list while the status stays the same.
  const listingSale = useAppState(
    ({ SceneSale }) => SceneSale.saleStatus === STATUS_LISTING_PRESALES && SceneSale.saleKey,
  )
  // Fetches at once when the listing begins or the sale key changes, and then at the set interval.
  // The interval also runs while a dialog lies over the list; the cleanup stops the old timer
  // before a new one starts, so two never run side by side.
  useEffect(() => {
    if (listingSale) dispatch(listPreSales())
    const timer = window.setInterval(() => dispatch(listPreSales()), PRESALE_REFRESH_MS)
    return () => window.clearInterval(timer)
  }, [dispatch, listingSale])
}

function SearchRow() {
  const dispatch = useAppDispatch()
  const { term, ending } = usePreSaleWords()
  const search = useAppState(state => state.SceneSale.preSaleSearch)
  const pressKey = (event: KeyboardEvent) => {
    // A held Enter repeats, and each repeat would try to open the pre-sale again.
    if (event.key !== 'Enter' || event.repeat) return
    markKeyUsed(event)
    dispatch(openSearched())
  }
  return (
    <div className="search">
      <TextField
        size="lg"
        inputMode="numeric"
        aria-label="Número"
        autoFocus
        waitsForTouch
        placeholder={`Pesquise pel${ending} ${term}...`}
        value={search}
        onChange={text => dispatch(filterPreSaleList(onlyNumbers(text), 'open'))}
        onKeyDown={pressKey}
      />
      <Button
        icon="search"
        aria-label="Pesquisar"
        color="success"
        size="lg"
        keepsFocusAway
        onClick={() => dispatch(openSearched())}
      />
    </div>
  )
}

/**
 * Shared by Enter and the search button. The check of the status makes a second press harmless
 * once the first has led away from the list.
 */
function openSearched(): AppThunk {
  return (dispatch, getState) => {
    const { preSaleSearch, filteredPreSaleList, saleStatus } = getState().SceneSale
    if (!preSaleSearch || saleStatus !== STATUS_LISTING_PRESALES) return
    // Takes the first open entry that the filter has left over. With none left, the typed number
    // itself is opened, which is also what the button of the hint does.
    const found = filteredPreSaleList.find(({ status }) => status === 'open')
    if (found) dispatch(loadPreSale(found))
    else dispatch(openPreSaleByIdentificator())
  }
}

function Entries() {
  const dispatch = useAppDispatch()
  const { term, Term, ending, isMasculine } = usePreSaleWords()
  const preSales = useAppState(state => state.SceneSale.filteredPreSaleList)
  const search = useAppState(state => state.SceneSale.preSaleSearch)
  if (preSales.length > 0) {
    return (
      <ul className="entries">
        {preSales.map(preSale => (
          <CollectorEntry key={preSale.idpresale} preSale={preSale} />
        ))}
      </ul>
    )
  }
  // Follows the gender of the term and serves twice: alone as 'um' or 'uma', and behind 'Nenh' as
  // 'Nenhum' or 'Nenhuma'.
  const one = isMasculine ? 'um' : 'uma'
  return search ? (
    <div className="hint">
      <p>{`${Term} '${search}' não encontrad${ending}.`}</p>
      <Button color="success" size="lg" keepsFocusAway onClick={() => dispatch(openPreSaleByIdentificator())}>
        <span>
          Iniciar {term}: <b>{search}</b>
        </span>
      </Button>
    </div>
  ) : (
    <div className="hint">
      <p>{`Nenh${one} ${term} foi iniciad${ending}.`}</p>
      <p>{`Informe ${one} ${term} na busca acima para iniciar.`}</p>
    </div>
  )
}
