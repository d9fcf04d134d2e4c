// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { updateAskPermissionReducer } from '@/core/permission/askPermission'
import { openKeyboard } from '@/sale/input/keyboardFixture'
import { enterPriceConsult } from '@/sale/item/priceConsult'
import * as is from '@/type/sale'

/**
 * Starts each test inside the consultation. found reads the state anew at each call, so
 * expect.poll can repeat it until the delayed answer arrives.
 */
async function openConsult(options: Parameters<typeof openKeyboard>[0] = {}) {
  const counter = await openKeyboard(options)
  await counter.dispatch(enterPriceConsult())
  const found = () => counter.sale().searchProductResult.map(({ code }) => code)
  return { ...counter, found }
}

test('a consult answers what several of a code cost; Enter begins a new one', async () => {
  const { type, press, sale, found } = await openConsult({
    // Letters do not search, but the asterisk still waits for its code.
    settings: { general: { disableAutoProductNameSearch: true }, hotkey: { SEARCH_PRODUCT_BY_NAME: 75 } },
  })
  await type('3*101')
  expect(sale().interactiveHumanIn).toBe('3*101')
  // The part before the asterisk is the quantity and the part behind it the code, so 101 is
  // searched and 3 is kept for the price.
  await expect.poll(() => [found(), sale().searchQuantity]).toEqual([['101'], 3])

  // The first digit after Enter replaces the line, so it reads 108 and not 3*101108, and the
  // quantity returns to 1.
  await type(['Enter', ...'108'])
  expect(sale().interactiveHumanIn).toBe('108')
  await expect.poll(() => [found(), sale().searchQuantity]).toEqual([['108'], 1])
  // Three deletions empty the line, which leads back to the waiting status without leaving the
  // consultation.
  await type(['Backspace', 'Backspace', 'Backspace'])
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_CONSULT_PRICE)
  await press('Escape')
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, searchProductResult: [], productList: [] })
})

test('an answer that comes after the consult ended is not shown', async () => {
  const { type, press, dispatch, sale, found } = await openConsult()
  await type('101')
  // Escape comes while the search for 101 is still in its delay. Opening a second consultation
  // gives a late answer a place where it would show.
  await press('Escape')
  await dispatch(enterPriceConsult())
  // Longer than the two delays of a code search, 250 and 100 ms, together.
  await new Promise(resolve => setTimeout(resolve, 600))
  expect([found(), sale().priceConsultUsed]).toEqual([[], false])
})

test("a supervisor's release serves one look-up", async () => {
  const { type, dispatch, sale, found, permission } = await openConsult({ operator: { can_consult_price: 0 } })
  // Plays the supervisor: hides the request and calls the success callback that it holds.
  const release = () => {
    dispatch(updateAskPermissionReducer({ visible: false }))
    permission().success({ iduser: 'sup', name: 'Sup' }, { scanned: false })
  }
  release()
  await type('suc')
  await expect.poll(found).toEqual(['108'])
  // The look-up used up the release, so the letter typed after Enter asks for a new one and the
  // old result disappears.
  await type(['Enter', 'a'])
  expect([permission().extraText, permission().visible, found()]).toEqual(['Nova consulta de preço', true, []])
  release()
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_CONSULT_PRICE, priceConsultUsed: false })
})

test('the price checker shows the product that was found, and takes no quantity of nothing', async () => {
  const { type, press, sale, found } = await openConsult({
    settings: { general: { saleModel: is.SALEMODEL_PRICECHECKER } },
  })
  // With the 1 behind the asterisk the quantity becomes 0, which is refused, and the line is
  // emptied.
  await type('0*1')
  expect(sale()).toMatchObject({ interactiveError: 'Quantidade inválida para o produto', interactiveHumanIn: '' })
  await press('Escape')
  await type('101')
  await expect.poll(found).toEqual(['101'])
  await type(['Enter'])
  expect(sale()).toMatchObject({ product: { name: 'REFRIGERANTE LATA' }, saleStatus: is.STATUS_WAITING_CONSULT_PRICE })
})

test('a price checker tells the price of what was scanned last, and none for an unknown code', async () => {
  const { scan, sale } = await openConsult({ settings: { general: { saleModel: is.SALEMODEL_PRICECHECKER } } })
  await scan('7891000000106')
  await expect.poll(() => sale().product?.name).toBe('REFRIGERANTE LATA')
  await scan('7891000009999')
  await expect.poll(() => sale().product).toBeNull()
})

test('a price checker knows a code whose scanner paused inside it', async () => {
  const { type, scan, sale } = await openConsult({ settings: { general: { saleModel: is.SALEMODEL_PRICECHECKER } } })
  // 789 and the ten scanned digits have to join into 7891000000106.
  await type('789')
  await scan('1000000106')
  await expect.poll(() => sale().product?.name).toBe('REFRIGERANTE LATA')
})
