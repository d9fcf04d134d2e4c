// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { dialogHide } from '@/core/slices/dialogQueue'
import { fetchCustomerBills } from '@/payment/portal/receivables'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { SettingsPatch } from '@/type/HelperSettings'
import { stubShell } from '../../../../standins/shell/stubShell'
import { findOpenBillPayment, keepBillPayment } from './billPayment'
import { loadCustomerReceivables } from './customerBills'
import { resumeBillPayment, settleBillPayment } from './settleBillPayment'

const JOANA = '24815360294'
const path = '/customer/finance/pay'

/** 50,00 of the 120,00 that she owes are about to be sent. */
async function openPayment(printer: SettingsPatch['printer'] = { active: false }) {
  // The open shift and the active cashier settings let bookBillPayment find a cashier to book the
  // income in.
  const { dispatch, getState, portal, sale } = await openTestSale({
    settings: { printer, cashier: { active: true, activePortal: true } },
    records: { cashiercontrol: [{ idcashiercontrol: 'shift', opened: new Date(), iduser: 'ana' }] },
  })
  const method = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash' } as const
  // Kept as unsettled, so the first settleBillPayment sends it without asking the Portal about the
  // debt.
  await keepBillPayment({
    bills: await fetchCustomerBills(JOANA),
    method,
    amount: 50,
    change: 0,
    tef: null,
    outcome: 'unsettled',
  })
  const dialog = () => getState().HelperDialog.dialogs[0]
  async function answer(text: string) {
    // The button is taken before its dialog is hidden, since dialogs[0] is then another dialog or
    // none. Awaiting onClick lets the caller look at what the click led to.
    const button = dialog().buttons?.find(one => one.text === text)
    dispatch(dialogHide())
    await button?.onClick?.()
  }
  return { dispatch, portal, sale, dialog, answer, owed: async () => (await fetchCustomerBills(JOANA)).totalpending }
}

// With `lose` the Portal settles and only the answer is missing, so 120 - 50 = 70 stay owed even
// after Cancelar. With `drop` the request never arrives: a retry brings the debt to 70, cancelling
// leaves 120. The 422 is a plain refusal, which settles nothing.
test.each([
  { name: 'a lost answer, tried again', fault: { lose: true }, button: 'Tentar novamente', left: 70 },
  { name: 'a lost request, tried again', fault: { drop: true }, button: 'Tentar novamente', left: 70 },
  { name: 'a lost answer, cancelled', fault: { lose: true }, button: 'Cancelar', left: 70 },
  { name: 'a lost request, cancelled', fault: { drop: true }, button: 'Cancelar', left: 120 },
  { name: 'a refusal, cancelled', fault: { status: 422, message: 'Conta encerrada' }, button: 'Cancelar', left: 120 },
])('$name leaves $left owed', async ({ fault, button, left }) => {
  const { dispatch, portal, dialog, answer, owed } = await openPayment()
  await portal.script({ path, times: 1, ...fault })
  await dispatch(settleBillPayment())
  expect(dialog().title).toBe('Falha na confirmação')
  await answer(button)
  // 70 and not 20 shows that a retry did not pay twice. No kept payment and no dialog may remain.
  expect([await owed(), await findOpenBillPayment(), dialog()]).toEqual([left, undefined, undefined])
})

test('a payment whose fate nobody knows is not given up', async () => {
  const { dispatch, portal, dialog, answer } = await openPayment()
  await portal.script({ path, times: 1, lose: true })
  // The check that Cancelar makes fails too, so the outcome stays unknown and the record must
  // survive.
  await portal.script({ path: '/customer/finance/list', times: 1, status: 500 })
  await dispatch(settleBillPayment())
  await answer('Cancelar')
  expect([dialog().title, (await findOpenBillPayment())?.outcome]).toEqual(['Recebimento pendente', 'unknown'])
})

test("a pending payment that ends over another customer's bills is not taken for his", async () => {
  const { dispatch, portal, sale, dialog, answer } = await openPayment()
  await portal.script({ path, times: 1, lose: true })
  await portal.script({ path: '/customer/finance/list', times: 1, status: 500 })
  await dispatch(settleBillPayment())
  await answer('Cancelar')
  dispatch(dialogHide())
  await dispatch(loadCustomerReceivables('1002'))
  // Both faults are used up by now, so the check sees the debt at 70 and ends Joana's payment
  // while the bills of customer 1002 are shown.
  await dispatch(resumeBillPayment())
  expect(dialog().text).toMatch(/50,00 de Joana Alves, que estava pendente/)
  expect(sale().customerBillPaymentData.customername).toBe('Pedro Rocha')
})

test('a receipt that fails is offered again, and nothing else is repeated', async () => {
  stubShell(async (name: string) => {
    // Only the printing fails; the other shell calls resolve with nothing.
    if (name === 'print_raw') throw new Error('Sem papel')
  })
  const { dispatch, dialog, answer, owed } = await openPayment({
    active: true,
    model: 'escpos',
    connection: 'network',
    address: '10.0.0.9',
  })
  await dispatch(settleBillPayment())
  await answer('Imprimir novamente')
  // The second print fails as well and brings the same dialog back. The debt stays at 70, so
  // printing again did not send the payment again.
  expect([dialog().title, await owed()]).toEqual(['Comprovante não impresso', 70])
})
