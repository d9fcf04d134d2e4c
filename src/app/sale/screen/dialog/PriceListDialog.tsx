import { liveQuery } from 'dexie'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useKeys } from '@/core/keyboard/useKeys'
import { Button } from '@/core/kit/Button'
import { useAppDispatch, useAppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { logFailure } from '@/helper/Function/report/logFailure'
import { selectPriceList } from '@/payment/customer/askPriceList'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import type { PriceListRecord } from '@/type/database'
import { SALEMODEL_TRADITIONAL, STATUS_SELECTING_PRICE_LIST } from '@/type/sale'
import { StatusDialog } from './StatusDialog'

const TITLE = 'Selecione a tabela de preço'
/** What is in no list has the catalogue's price: also everything, when the store has withdrawn its last list. */
const CATALOGUE: PriceListRecord = { idpricelist: '', name: 'Preço do cadastro', status: 'active' }

/** Which price list the sale is made with; asked at its first product. */
export function PriceListDialog() {
  const dispatch = useAppDispatch()
  // The keyboard counter asks the question in its prompt band.
  const hasBand = useAppState(state => state.HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL)
  return (
    <StatusDialog
      status={STATUS_SELECTING_PRICE_LIST}
      title={hasBand ? undefined : TITLE}
      label={TITLE}
      onCancel={() => dispatch(handleSaleKeyPress({ keyAction: 'CANCEL' }))}
    >
      <PriceLists />
    </StatusDialog>
  )
}

function PriceLists() {
  const dispatch = useAppDispatch()
  const activeLists = useActivePriceLists()
  const hasNone = activeLists?.length === 0
  const priceLists = hasNone ? [CATALOGUE] : activeLists
  const [current, setCurrent] = useState(0)
  const list = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    list.current?.children[current]?.scrollIntoView({ block: 'nearest' })
  }, [current])

  useKeys('overlay', (_event, { actions, overlay }) => {
    if (!overlay?.contains(list.current) || !priceLists?.length) return false
    const step = actions.includes('MOVE_DOWN') ? 1 : actions.includes('MOVE_UP') ? -1 : 0
    const chosen = priceLists[current]
    if (step) setCurrent(Math.max(0, Math.min(priceLists.length - 1, current + step)))
    else if (actions.includes('CONFIRM') && chosen) dispatch(selectPriceList(chosen))
    else return false
    return true
  })
  return (
    <div ref={list} className="OptionList">
      {hasNone && <p>Nenhuma tabela de preço ativa. Cadastre uma no Portal e sincronize o caixa.</p>}
      {priceLists?.map((priceList, index) => (
        <Button
          key={priceList.idpricelist}
          text={priceList.name}
          color={index === current ? 'primary' : 'light'}
          size="lg"
          align="left"
          keepsFocusAway
          onClick={() => {
            setCurrent(index)
            dispatch(selectPriceList(priceList))
          }}
        />
      ))}
    </div>
  )
}

/** By name, following the downloads; null until they are read. */
function useActivePriceLists(): PriceListRecord[] | null {
  const [priceLists, setPriceLists] = useState<PriceListRecord[] | null>(null)
  useEffect(() => {
    const watch = liveQuery(() => db.pricelist.filter(({ status }) => status === 'active').toArray()).subscribe({
      next: rows => setPriceLists([...rows].sort((a, b) => a.name.localeCompare(b.name, 'pt-BR'))),
      error: error => logFailure('Falha ao ler as tabelas de preço:', error),
    })
    return () => watch.unsubscribe()
  }, [])
  return priceLists
}
