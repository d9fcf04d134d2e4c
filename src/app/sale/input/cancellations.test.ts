// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { updateAskPermissionReducer } from '@/core/permission/askPermission'
import { db } from '@/helper/Database/database'
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import type { DocumentRecord, UserRecord } from '@/type/database'
import type { KeyAction } from '@/type/keyActions'
import * as is from '@/type/sale'
import { handleSaleKeyPress } from './handleSaleKeyPress'
import { openKeyboard } from './keyboardFixture'

const CASHIER_OFF = { cashier: { active: false } }
const TABLE_12 = { idpresale: '12', identificator: '12' }

/**
 * Stores finished sales with the newest first: the index sets the age, so for `[7, 8, 9]` sale 7
 * is one minute old, 8 two and 9 three. The tests rely on this order when Enter is pressed with
 * nothing typed.
 */
async function openStore(documentNumbers: number[], operator = {}) {
  const counter = await openKeyboard({ settings: CASHIER_OFF, operator })
  await db.document.bulkAdd(
    documentNumbers.map(
      (document_number, minutes) =>
        ({
          iddocument: `sale ${document_number}`,
          created: new Date(Date.now() - (minutes + 1) * 60_000),
          status: 'active',
          operation: 'sale',
          document_number,
          total_document: 500,
        }) as DocumentRecord,
    ),
  )
  return {
    ...counter,
    act: (keyAction: KeyAction) => counter.dispatch(handleSaleKeyPress({ keyAction })),
    readStatus: async (number: number) => (await db.document.get(`sale ${number}`))?.status,
  }
}

test('with a comanda open, the sale chosen in the search is cancelled, and the comanda stays', async () => {
  const { act, type, fill, sale, readStatus } = await openStore([7, 8])
  await fill({ selectedPreSale: TABLE_12, preSaleListForPayment: [TABLE_12], productList: [makeLine()] })
  // The search is reached from outside item entry on purpose: from there CANCEL_SALE would ask
  // about the open comanda instead, as the next test shows.
  await fill({ saleStatus: is.STATUS_WAITING_CUSTOMER_CPFCNPJ })
  await act('CANCEL_SALE')
  await type(['8', 'Enter'])
  expect(sale()).toMatchObject({
    saleStatus: is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION,
    interactiveMachine: 'Deseja cancelar a venda 8?',
  })
  // Declining goes back to the search and not to item entry, because documentToCancel is set.
  await act('CANCEL')
  expect(sale().saleStatus).toBe(is.STATUS_SEARCHING_DOCUMENT_CANCELATION)

  // The first Enter chooses the document again, the second confirms the question.
  await type(['Enter', 'Enter'])
  // The cancellation may still be working when the key press resolves, so the stored status is
  // polled.
  await expect.poll(() => readStatus(8)).toBe('cancelled')
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  expect(await readStatus(7)).toBe('active')
  // `[{}]` demands exactly one line and leaves its contents open.
  expect(sale()).toMatchObject({ selectedPreSale: TABLE_12, productList: [{}] })
})

test('from item entry the question is about the comanda, whatever was searched before', async () => {
  const { act, fill, sale, readStatus } = await openStore([7])
  const searchDocumentResult = await db.document.toArray()
  // Results and an index left from an earlier search. startPreviousSaleCancellation reads them
  // only while the status is the search, so here documentToCancel becomes null and the question
  // falls to the presale.
  await fill({ searchDocumentResult, searchDocumentSelectedIndex: 0, preSaleTerm: 'comanda' })
  await fill({ selectedPreSale: TABLE_12, preSaleListForPayment: [TABLE_12], productList: [makeLine()] })
  await act('CANCEL_SALE')
  expect(sale().interactiveMachine).toBe('Deseja excluír a comanda?')
  await act('CANCEL')
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
  await act('CANCEL_SALE')
  await act('CONFIRM')
  // Sale 7 was the leftover choice at index 0; it must survive the confirmation.
  expect(await readStatus(7)).toBe('active')
})

test('an Enter that overtakes the search takes the document of the typed number', async () => {
  const { act, press, fill, sale } = await openStore([7, 8, 9])
  // The oldest of them was printed again just before.
  await fill({ searchDocumentResult: await db.document.toArray(), searchDocumentSelectedIndex: 2 })
  // Both are started without waiting for the first, so Enter arrives while the list may still be
  // the old one with index 2. Nothing is typed, so the newest sale, 7, has to be taken.
  await Promise.all([act('CANCEL_SALE'), press('Enter')])
  expect(sale().documentToCancel).toMatchObject({ document_number: 7 })
  await act('CANCEL')
  await expect.poll(() => sale().searchDocumentResult).toHaveLength(3)
  // The same race with a typed number: Enter must go by the 9 just typed, not by the list of three
  // already on screen.
  await Promise.all([press('9'), press('Enter')])
  expect(sale().documentToCancel).toMatchObject({ document_number: 9 })
})

for (const scanned of [true, false]) {
  test(`a supervisor's ${scanned ? 'badge cancels at once' : 'password is followed by the question'}`, async () => {
    // Without this right the operator cannot cancel alone, which brings up the supervisor's prompt
    // before the question.
    const { act, type, dispatch, sale, permission, readStatus } = await openStore([7], {
      can_cancel_finished_document: 0,
    })
    await act('CANCEL_SALE')
    await type(['Enter'])
    expect(permission()).toMatchObject({ visible: true, extraText: 'Cancelar a venda 7' })
    // Plays the part of the prompt: the test calls its success callback with the supervisor and
    // then closes it.
    permission().success({ iduser: 'sup' } as UserRecord, { scanned })
    dispatch(updateAskPermissionReducer({ visible: false }))
    if (!scanned) {
      expect(sale().saleStatus).toBe(is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION)
      expect(await readStatus(7)).toBe('active')
      await act('CONFIRM')
    }
    await expect.poll(() => readStatus(7)).toBe('cancelled')
    await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
    // The action log must name the supervisor who granted it, not just the operator at the
    // counter.
    expect((await db.suspiciousaction.toArray())[0]?.details).toContain('"iduserpermission":"sup"')
  })
}

// Covers forcePrompt in askOpenSaleCancellation, which needs both the self-checkout model and a
// TEF payment in the list. The first press only opens the question; the prompt comes after
// CONFIRM.
test("a customer's card is given back at the self-checkout only with a supervisor there", async () => {
  const { dispatch, fill, permission } = await openKeyboard({
    settings: { ...CASHIER_OFF, general: { saleModel: is.SALEMODEL_SELFCHECKOUT } },
  })
  const card = makePayment({ value: 5, tefmodel: 'elgin', card_nsu: '1' })
  await fill({ productList: [makeLine()], paymentList: [card], saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })
  await dispatch(handleSaleKeyPress({ keyAction: 'CANCEL_OPEN_SALE' }))
  expect(permission().visible).toBe(false)
  await dispatch(handleSaleKeyPress({ keyAction: 'CONFIRM' }))
  expect(permission()).toMatchObject({ visible: true, permissionType: 'can_cancel_unfinished_document' })
})

/**
 * `leave` is the key that answers the question; null means that the prompt for permission is open
 * instead, and the test makes it fail.
 */
const WAYS_BACK = [
  { name: 'the cashier thinks again', operator: {}, leave: 'CANCEL' },
  { name: 'nobody grants it', operator: { can_cancel_unfinished_document: 0 }, leave: null },
] as const
for (const { name, operator, leave } of WAYS_BACK) {
  test(`a sale that is not cancelled at its payment gets its prices back: ${name}`, async () => {
    const { dispatch, fill, sale, permission } = await openKeyboard({ settings: CASHIER_OFF, operator })
    // Three units reach the wholesale quantity, so payment totals 3 × 8 = 24. Both ways back run
    // keepOpenSale, after which the total must be 30 again, which is 10 a unit, with no promotion
    // left applied.
    await fill({ productList: [makeLine({ quantity: 3, wholesale_price: 8, wholesale_quantity: 3 })] })
    await dispatch(goToPayment())
    expect(sale().totalFinal).toBe(24)
    await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD })

    await dispatch(handleSaleKeyPress({ keyAction: 'CANCEL_OPEN_SALE' }))
    if (leave) await dispatch(handleSaleKeyPress({ keyAction: leave }))
    else permission().fail()
    await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
    expect(sale()).toMatchObject({ totalFinal: 30, promotionApplyedIds: [] })
  })
}
