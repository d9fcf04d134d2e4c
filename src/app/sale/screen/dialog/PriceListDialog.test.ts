// @vitest-environment jsdom

import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import type { PriceListRecord } from '@/type/database'
import { openCheckout } from '../checkoutFixture'

const CLUB: PriceListRecord = { idpricelist: 'club', name: 'Clube', status: 'active' }

test('a store that withdrew its last price list sells at the prices of its catalogue', async () => {
  const { operate, sale } = await openCheckout({ pricelist: { active: true, askPriceListEverySale: true } })
  await db.pricelist.add(CLUB)
  // The list's price of 1 differs from the catalogue's 4.5, so a line sold by the withdrawn list
  // would show.
  await db.pricelistproduct.add({ idpricelistproduct: '1', idpricelist: 'club', idproduct: 'arroz', price: 1 })
  await operate('101 Enter')
  expect(sale().saleStatus).toBe('STATUS_SELECTING_PRICE_LIST')

  // The list goes while its question is still open. The dialog then has only its catalogue entry
  // to offer, and the first 101, which was waiting for the answer, is sold along with the second.
  await db.pricelist.update('club', { status: 'inactive' })
  await operate('!Preço_do_cadastro 101 Enter')
  expect(sale().productList.map(({ price }) => price)).toEqual([4.5, 4.5])
})
