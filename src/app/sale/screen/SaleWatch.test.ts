// @vitest-environment jsdom

import { expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { makeLine } from '@/sale/engine/openTestSale'
import * as is from '@/type/sale'
import { countLostTexts, openCheckout } from './checkoutFixture'
import { restoreSavedSale } from './restoreSavedSale'

/**
 * The counter is made once for the file, so a test takes a reading first and expects a difference
 * from it, not an absolute number.
 */
const countTold = countLostTexts()

test('a budget that comes back after a restart, where the store has given up budgets, goes on as a sale', async () => {
  const { dispatch, sale } = await openCheckout({ budget: { active: false } })
  const saved = { operation: is.OPERATION_BUDGET, saleStatus: is.STATUS_WAITING_PRODUCT }
  // The stored sale is still a budget with one line, while this store has budgets switched off.
  // Restoring has to change the operation to a sale and keep the status and that line.
  storage.setItem('lastSceneSaleState', JSON.stringify({ ...saved, productList: [makeLine()] }))
  dispatch(restoreSavedSale())
  await expect
    .poll(() => [sale().operation, sale().saleStatus, sale().productList.length])
    .toEqual([is.OPERATION_SALE, is.STATUS_WAITING_PRODUCT, 1])
})

test('a card that is being charged stays on the screen while the store chooses another sale model', async () => {
  const { operate, hit, rest, change, card, sale } = await openCheckout()
  // Only a placeholder, so that the variable can be called. The executor of the promise below runs
  // at once and puts the real resolver in its place, which lets the test decide when the card is
  // approved.
  let approve = () => {}
  card.next({
    until: new Promise<void>(resolve => {
      approve = resolve
    }),
  })
  await operate('101 Enter F1 #credit')
  await hit('200 Enter')
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_PROCESSING)
  await change({ general: { saleModel: is.SALEMODEL_CATEGORIZED } })
  // The status is already the expected one before the change, so a poll would pass at once. Only
  // after a rest does the check show that the new sale model did not disturb the charge.
  await rest()
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_PROCESSING)
  approve()
  await expect
    .poll(() => sale())
    .toMatchObject({
      saleStatus: is.STATUS_WAITING_PAYMENT_METHOD,
      paymentList: [{ value: 2 }],
    })
})

test('an amount that is being typed stays while the store chooses to sell on comandas only', async () => {
  const { operate, rest, change, sale } = await openCheckout()
  // The amount lacks its Enter on purpose. The Enter after the change of settings must still find
  // the typed digits and turn 200 into a payment of 2.
  await operate('101 Enter F1 #credit 200')
  await change({ presale: { active: true, keepOnlyPreSaleWorking: true } })
  await rest()
  await operate('Enter')
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, paymentList: [{ value: 2 }] })
})

test('the keypad goes with its touch counter: at the keyboard one a code sells, and opens no comanda', async () => {
  const { operate, change, sale } = await openCheckout({
    general: { saleModel: is.SALEMODEL_CATEGORIZED },
    presale: { active: true, keepOnlyPreSaleWorking: true },
  })
  // Both settings change together: the touch counter that sold on comandas only becomes a keyboard
  // counter that does not. The code 101 must then give a product line, with no presale selected.
  await change({ general: { saleModel: is.SALEMODEL_TRADITIONAL }, presale: { keepOnlyPreSaleWorking: false } })
  await operate('101 Enter')
  expect(sale()).toMatchObject({ selectedPreSale: null, productList: [{ product_plu: '101' }] })
})

test.each([is.SALEMODEL_TRADITIONAL, is.SALEMODEL_CATEGORIZED] as const)(
  'a product whose code lacks its Enter does not go along unpaid without a word: %s',
  async saleModel => {
    const { operate, sale } = await openCheckout({ general: { saleModel } })
    const before = countTold()
    // 103 is confirmed and 101 is not. F1 still leads on to the payment methods, and the text left
    // behind is told exactly once.
    await operate('103 Enter 101 F1')
    expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, totalFinal: 10 })
    await expect.poll(countTold).toBe(before + 1)
  },
)

test.each([is.SALEMODEL_TRADITIONAL, is.SALEMODEL_CATEGORIZED] as const)(
  'the first product behind "Vendas rejeitadas pela Sefaz" neither goes unpaid nor closes it unread: %s',
  async saleModel => {
    const { operate, type, scan, fill, sale } = await openCheckout({ general: { saleModel } })
    await fill({ showRejectedSalesGate: true })
    const before = countTold()
    // In one go: an Enter behind a rest is an answer.
    await type([...'103', 'Enter'])
    await scan('7891000000106')
    // Neither the typed 103 with its Enter nor the scanned code may answer the message, become a
    // line or stay in the input. Both are lost, hence two more on the counter.
    expect(sale()).toMatchObject({ showRejectedSalesGate: true, productList: [], interactiveHumanIn: '' })
    await expect.poll(countTold).toBe(before + 2)
    // The first Enter closes the message, and only then does 103 with its own Enter sell.
    await operate('Enter 103 Enter')
    expect(sale()).toMatchObject({ showRejectedSalesGate: false, productList: [{ product_plu: '103' }] })
  },
)

test('products scanned over the question for a supervisor are told, and not given away', async () => {
  const { operate, scan, getState, portal } = await openCheckout()
  // Without this right, product 104 brings up the question for a supervisor. The logged user is
  // read back and stored with the one field changed, so that the rest of it stays as it was.
  storage.setItem('loggedUser', JSON.stringify({ ...getLoggedUser(), can_sell_variable_price_product: 0 }))
  const before = countTold()
  await operate('104 Enter')
  await scan('7891000000106')
  await expect.poll(countTold).toBe(before + 1)
  // No user was stored with this code, so the scan must not fill the login, and the question stays
  // open with both fields empty.
  expect(getState().HelperAskPermission).toMatchObject({ visible: true, login: '', password: '' })
  // It may be the new badge of a supervisor.
  expect(JSON.stringify(await portal.calls('/logerror'))).not.toContain('7891000000106')
})

test('a password typed behind a login that is scanned from a card stands where nobody reads it', async () => {
  const { operate, scan, hit, getState } = await openCheckout()
  storage.setItem('loggedUser', JSON.stringify({ ...getLoggedUser(), can_sell_variable_price_product: 0 }))
  const login = '7891000000106'
  // Here the scanned code does belong to a stored user, which is what makes it a login, unlike in
  // the test before.
  await db.user.add({ iduser: 'sup', name: 'Suzana', identificator: login })
  await operate('104 Enter')
  await scan(login)
  await hit('9999')
  // The digits go to the password and are not appended to the scanned login.
  expect(getState().HelperAskPermission).toMatchObject({ login, password: '9999' })
})
