/*
 * Lays out the menu and feeds it with categories from a live query, which runs again when the
 * database records it read change. Until the first answer the categories are null, and both rail
 * and product list stay out. The list's element is held here because the rail needs it twice: to
 * observe the headings and to scroll to a section.
 */
import { liveQuery } from 'dexie'
import { useEffect, useRef, useState } from 'react'
import { LongClick } from '@/core/kit/LongClick'
import { useAppDispatch, useAppState } from '@/core/store'
import { isTableClosed } from '@/order/table/callWaiter'
import { getFixedTable } from '@/order/table/keepTable'
import { openAdminMenu } from '@/sale/screen/dialog/openAdminMenu'
import { StoreLogo } from '@/sale/screen/StoreLogo'
import { CatalogCategoryRail } from './CatalogCategoryRail'
import { CatalogOrderButton } from './CatalogOrderButton'
import { CatalogOrderDialog } from './CatalogOrderDialog'
import { CatalogProductList } from './CatalogProductList'
import { type CatalogCategory, loadCatalogCategories } from './loadCatalogCategories'
import './catalogue.css'

/**
 * At 1.5 seconds, a guest's passing tap on the logo does not open the admin menu.
 */
const STAFF_PRESS_MS = 1500

export function CatalogLayout() {
  const dispatch = useAppDispatch()
  const list = useRef<HTMLDivElement>(null)
  const [categories, setCategories] = useState<CatalogCategory[] | null>(null)
  useEffect(() => {
    // A failed read is only logged: the state is not touched, so categories that were already
    // shown stay on the screen.
    const fail = (error: unknown) => console.error('Falha ao ler o cardápio:', error)
    const reading = liveQuery(loadCatalogCategories).subscribe(setCategories, fail)
    return () => reading.unsubscribe()
  }, [])
  return (
    <div className="CatalogLayout">
      <aside>
        <LongClick className="logo" onLongClickDelay={STAFF_PRESS_MS} onLongClick={() => dispatch(openAdminMenu())}>
          <StoreLogo width={180} height={100} />
        </LongClick>
        {categories && <CatalogCategoryRail categories={categories} list={list} />}
      </aside>
      <CatalogHeader />
      <div ref={list} className="CatalogProductList">
        {categories && <CatalogProductList categories={categories} />}
      </div>
      <CatalogOrderButton />
      <CatalogOrderDialog />
    </div>
  )
}

function CatalogHeader() {
  const isClosed = useAppState(isTableClosed)
  const term = useAppState(state => state.HelperSettings.presale.term)
  // The selected presale's own number comes before the fixed table. Because of ||, an empty number
  // also falls through to the table, and with neither of them the tag shows "?".
  const table = useAppState(state => state.SceneSale.selectedPreSale?.identificator || getFixedTable(state))
  return (
    <header>
      <div>
        <h1>{isClosed ? 'Mesa em atendimento' : 'O que você vai pedir?'}</h1>
        {isClosed
          ? 'Aguarde o garçom para concluir o fechamento da conta.'
          : 'Toque em um item para adicionar ao seu pedido.'}
      </div>
      <div className="CatalogTableTag">
        {term || 'Mesa'} <strong>{table || '?'}</strong>
      </div>
    </header>
  )
}
