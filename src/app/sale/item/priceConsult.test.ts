// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { openCounter } from './counterFixture'
import { enterPriceConsult, leavePriceConsult, startNewPriceConsult } from './priceConsult'
import { runProductSearch } from './runProductSearch'

/**
 * Handed to the permission's success callback, so the same object must turn up in
 * priceConsultReleasedBy.
 */
const SUPERVISOR = { iduser: 'sup', name: 'Sup' }

test('who may consult prices is never asked, and comes back to where he was', async () => {
  const { dispatch, sale, permission } = await openCounter()
  await dispatch(enterPriceConsult())
  // With no permission withheld, enterPriceConsult calls its release with null: the status changes
  // at once and no supervisor is recorded.
  expect(sale()).toMatchObject({ saleStatus: 'STATUS_WAITING_CONSULT_PRICE', priceConsultReleasedBy: null })
  await dispatch(leavePriceConsult())
  expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT')
  expect(permission().visible).toBe(false)
})

test('a supervisor releases one consult; without a second word the sale goes on', async () => {
  const { dispatch, sale, permission } = await openCounter({ operator: { can_consult_price: 0 } })
  await dispatch(enterPriceConsult())
  // Until somebody answers, the status stays as it was: the dispatch has only opened the question.
  expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT')
  expect(permission().extraText).toBe('Consulta de preço')
  permission().success(SUPERVISOR, { scanned: false })
  await dispatch(runProductSearch('arroz'))
  // priceConsultUsed turns true only when a search finds something during a consult, so the
  // fixture needs a product that matches 'arroz'.
  expect(sale()).toMatchObject({ priceConsultReleasedBy: SUPERVISOR, priceConsultUsed: true })

  dispatch(updateSaleReducer({ interactiveHumanIn: 's' }))
  await dispatch(startNewPriceConsult())
  expect(sale()).toMatchObject({ searchProductResult: [], interactiveHumanIn: '' })
  expect(permission().extraText).toBe('Nova consulta de preço')
  // Refusing runs leavePriceConsult, which updates the state before any await, so the result can
  // be checked at once.
  permission().fail()
  expect(sale()).toMatchObject({ saleStatus: 'STATUS_WAITING_PRODUCT', priceConsultReleasedBy: null })
})
