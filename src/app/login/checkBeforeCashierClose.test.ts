// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { appHistory, navigateTo } from '@/core/history'
import { dialogHide } from '@/core/slices/dialogQueue'
import { keepBillPayment } from '@/payment/bills/billPayment'
import { noteCancellationStarted } from '@/sale/engine/cancellation/startedCancellations'
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { saveSale } from '@/sale/state/savedSale'
import { openTestTerminal } from '@/sync/openTestTerminal'
import type { DocumentProductRecord, DocumentRecord } from '@/type/database'
import { INITIAL_SALE_STATE } from '@/type/SceneSale'
import { checkBeforeCashierClose } from './checkBeforeCashierClose'

/**
 * Stores a cancelled sale with one card payment and notes its cancellation as started, which is
 * what the check for unreturned cards looks for. `fields` is spread last, so a caller can replace
 * the status as well. The payment takes the sale's own id, which holds only while a sale has a
 * single payment here.
 */
async function addSaleWithCard({ db }: Awaited<ReturnType<typeof openTestTerminal>>, fields: Partial<DocumentRecord>) {
  const { iddocument = '' } = fields
  const document = { status: 'cancelled', synchronization: 2, ...fields } as DocumentRecord
  await db.document.add(document)
  await db.table('documentpayment').add({ iddocumentpayment: iddocument, iddocument, card_nsu: '1', tefmodel: 'sitef' })
  await noteCancellationStarted([document])
}

// Follows the repeated upload over two closings: 35 sales are waiting, the first closing gets 20
// of them through and asks about the other 15, and the second sends those and moves on.
test('closing sends offline sales for as long as some get through, and only then asks', async () => {
  const { db, dispatch, getState, portal } = await openTestTerminal()
  // Registered before anything is expected, so that the portal is closed when an expectation fails
  // too.
  onTestFinished(() => portal.close())
  const ids = Array.from({ length: 35 }, (_, index) => `sale-${index}`)
  const sale = {
    created: new Date(),
    status: 'active',
    operation: 'sale',
    synchronization: 1,
    total_document: 10,
    model: '65',
  }
  await db.document.bulkAdd(
    ids.map(
      (iddocument, index) =>
        ({ ...sale, iddocument, model: '65', document_series: 1, document_number: index + 1 }) as DocumentRecord,
    ),
  )
  await db.documentproduct.bulkAdd(ids.map(id => ({ iddocumentproduct: id, iddocument: id }) as DocumentProductRecord))

  // The first two uploads pass and the third gets the error. 35 sales with 15 left means that each
  // of the two took ten. The failed one lowers the count by nothing, which ends the repetition.
  await portal.script({ path: '/synchronize/document', skip: 2, status: 500 })
  await dispatch(checkBeforeCashierClose())
  expect(getState().HelperDialog.dialogs).toMatchObject([{ text: expect.stringContaining('15 venda(s)') }])

  // Starts over with an empty `agreed`, and the error is not scripted again: the 15 sales go up,
  // no notice is left and the cashier scene opens.
  await dispatch(checkBeforeCashierClose())
  expect(await portal.records('document')).toHaveLength(35)
  expect(appHistory.location).toBe('/CashierOpenClose')
})

test('cancelled sales whose cards did not go back are missing from the sums, and said to be', async () => {
  const terminal = await openTestTerminal()
  const { dispatch, getState, portal } = terminal
  onTestFinished(() => portal.close())
  await addSaleWithCard(terminal, { iddocument: 'D12', document_number: 12, total_document: 56.7 })
  await addSaleWithCard(terminal, { iddocument: 'D13', document_number: 13, total_document: 10 })
  await dispatch(checkBeforeCashierClose())
  const [dialog] = getState().HelperDialog.dialogs
  expect(dialog?.text).toMatch(/nº 12, de R\$ 56,70, foi cancelada .* falta estornar o cartão .*nº 13, de R\$ 10,00/)
})

test('what was received for a sale that a restart left open is missing from the sums, and said to be', async () => {
  const { dispatch, getState, portal } = await openTestTerminal()
  onTestFinished(() => portal.close())
  // Only the 5 counts: a payment marked `from_presale` is left out of the sum, so the notice says
  // R$ 5,00 and not R$ 25,00.
  const paymentList = [makePayment({ value: 5 }), makePayment({ value: 20, from_presale: true })]
  saveSale({ ...INITIAL_SALE_STATE, productList: [makeLine()], paymentList })
  await dispatch(checkBeforeCashierClose())
  expect(getState().HelperDialog.dialogs).toMatchObject([{ text: expect.stringContaining('R$ 5,00 recebidos') }])

  // Stored already: it counts.
  saveSale({ ...INITIAL_SALE_STATE, paymentList, idDocument: 'stored' })
  await dispatch(checkBeforeCashierClose())
  // The one dialog is still that of the first call, which nobody answered. A sale with an
  // `idDocument` adds none.
  expect(getState().HelperDialog.dialogs).toHaveLength(1)
})

// Sets up one case for each kind of notice, then answers them in the order in which `findNotices`
// yields them. The sixth answer tries the upload again, which runs all the checks anew with the
// same `agreed`: the first five notices must not come back, while the unsent sales must.
test('who closes all the same is asked about each thing that is missing, once', async () => {
  const terminal = await openTestTerminal()
  const { db, change, dispatch, getState, portal } = terminal
  onTestFinished(() => portal.close())
  // The orders below are created at this same moment, so that they belong to the shift of this
  // cashier.
  const opened = new Date()
  await change({ ifood: { active: true }, food99: { active: true } })
  await db.table('cashiercontrol').add({ idcashiercontrol: 'C', opened })
  await db.table('ifoodorder').add({ idifoodorder: 'I', created: opened, status: 'PLACED' })
  await db.table('food99order').add({ idfood99order: 'F', created: opened, status: 'PENDING' })
  await addSaleWithCard(terminal, { iddocument: 'D', document_number: 12, total_document: 10 })
  saveSale({ ...INITIAL_SALE_STATE, productList: [makeLine()], paymentList: [makePayment({ value: 5 })] })
  const bills = { idcustomer: 'joana', customername: 'Joana', customercpfcnpj: '', totalpending: 70 }
  const method = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro' }
  await keepBillPayment({ bills, method, amount: 70, change: 0, tef: null, outcome: 'unknown' })
  const unsent = { operation: 'sale', status: 'active', synchronization: 1, total_document: 10, model: '65' }
  await db.table('document').add({ iddocument: 'S', created: opened, document_number: 14, ...unsent })
  await db.table('documentproduct').add({ iddocumentproduct: 'line', iddocument: 'S' })
  // With `times: null` the error stays for the second try as well, so the sale is still unsent
  // when the checks run again.
  await portal.script({ path: '/synchronize/document', status: 500, times: null })

  // The tests share one history, and an earlier one leaves it at the cashier scene. Starting from
  // another place lets the loop see that no answer before the last one opens that scene.
  navigateTo('/Home')
  await dispatch(checkBeforeCashierClose())
  const asked: string[] = []
  const answer = async (text: string) => {
    const dialog = getState().HelperDialog.dialogs[0]
    asked.push(String(dialog?.title))
    // Hidden before the button acts, because its `onClick` brings up the next dialog, and the next
    // answer reads the front of the queue.
    dispatch(dialogHide())
    await dialog?.buttons.find(button => button.text === text)?.onClick?.()
  }
  for (let count = 0; count < 6; count += 1) {
    expect(appHistory.location).toBe('/Home')
    await answer(count === 5 ? 'Tentar enviar de novo' : 'Fechar assim mesmo')
  }
  // The seventh answer. Trying again did not add the text of the unsent sales to `agreed`, so that
  // notice is asked a second time and is now agreed to.
  await answer('Fechar assim mesmo')
  expect(asked).toEqual([
    'Pedidos do iFood sem venda',
    'Pedidos da 99Food sem venda',
    'Cartão ainda não estornado',
    'Venda em aberto com pagamento',
    'Recebimento de cliente pendente',
    'Vendas ainda não enviadas à nuvem',
    'Vendas ainda não enviadas à nuvem',
  ])
  expect(appHistory.location).toBe('/CashierOpenClose')
})
