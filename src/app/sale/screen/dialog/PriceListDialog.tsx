import { liveQuery } from 'dexie'
import { useEffect, useState } from 'react'
import { Button } from '@/core/kit/Button'
import { useListKeys } from '@/core/kit/useListKeys'
import { useAppDispatch, useAppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { selectPriceList } from '@/payment/customer/askPriceList'
import type { PriceListRecord } from '@/type/database'
import { SALEMODEL_TRADITIONAL, STATUS_SELECTING_PRICE_LIST } from '@/type/sale'
import { StatusDialog } from './StatusDialog'

const TITLE = 'Selecione a tabela de preço'
/** What is in no list has the catalogue's price: also everything, when the store has withdrawn its last list. */
const CATALOGUE: PriceListRecord = { idpricelist: '', name: 'Preço do cadastro', status: 'active' }

/** Which price list the sale is made with; asked at its first product. */
export function PriceListDialog() {
  // The keyboard counter asks the question in its prompt band.
  const hasBand = useAppState(state => state.HelperSettings.general.saleModel === SALEMODEL_TRADITIONAL)
  // Read before the question comes: whoever knows the first one by heart takes it at once.
  const priceLists = usePriceLists()
  return (
    <StatusDialog
      status={STATUS_SELECTING_PRICE_LIST}
      title={hasBand ? undefined : TITLE}
      label={TITLE}
      className="belowPrompt"
    >
      <PriceLists priceLists={priceLists} />
    </StatusDialog>
  )
}

function PriceLists({ priceLists }: { priceLists: readonly PriceListRecord[] }) {
  const dispatch = useAppDispatch()
  const [selected, select] = useState(0)
  const choose = (index: number) => {
    select(index)
    const priceList = priceLists[index]
    if (priceList) dispatch(selectPriceList(priceList))
  }
  const list = useListKeys({ length: priceLists.length, selected, select, onConfirm: choose })
  return (
    <div ref={list} className="OptionList">
      {priceLists.map((priceList, index) => (
        <Button
          key={priceList.idpricelist}
          text={priceList.name}
          color={index === selected ? 'primary' : 'light'}
          active={index === selected}
          size="lg"
          align="left"
          keepsFocusAway
          onClick={() => choose(index)}
        />
      ))}
    </div>
  )
}

/** By name. */
async function readPriceLists(): Promise<PriceListRecord[]> {
  const active = await db.pricelist.filter(({ status }) => status === 'active').toArray()
  return active.length ? active.sort((a, b) => a.name.localeCompare(b.name, 'pt-BR')) : [CATALOGUE]
}

/** Following the downloads; empty until they are read. */
function usePriceLists(): PriceListRecord[] {
  const [priceLists, setPriceLists] = useState<PriceListRecord[]>([])
  useEffect(() => {
    const watch = liveQuery(readPriceLists).subscribe({
      next: setPriceLists,
      error: error => console.error('Falha ao ler as tabelas de preço:', error),
    })
    return () => watch.unsubscribe()
  }, [])
  return priceLists
}
