// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { dialogHide } from '@/core/slices/dialogQueue'
import { db } from '@/helper/Database/database'
import { buildDocumentPayment } from '@/payment/finalize/buildDocumentPayment'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import {
  type DocumentRecord,
  type PaymentMethodRecord,
  SYNCHRONIZATION_WAITING,
  type UserRecord,
} from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { confirmPaymentInstallments } from './confirmPaymentInstallments'
import { confirmCovenantCpfCnpj, confirmCovenantPin } from './covenantPayment'
import { confirmCashbackCpfCnpj, confirmPaymentCustomerCpfCnpj } from './identifiedPayers'
import { clearPendingPayer } from './payerData'

/** Her limit is 500, of which she owes 120; her cashback is 30. */
const JOANA = '248.153.602-94'
/**
 * He has 190 of credit left, as the payment of 300 below ends at -110.
 */
const BLOCKED = '734.812.965-09'

/** A large sale, of which `paymentValue` is about to be paid. */
async function openPayment(
  paymentValue: number,
  fields: Partial<PaymentMethodRecord> = {},
  settings: SettingsPatch = {},
) {
  // The fields given by a test go last and replace these defaults, so the same helper opens
  // cashback or installment payments.
  const method = {
    idpaymentmethod: 'method',
    active: 1,
    name: 'Forma',
    type: 'covenant',
    ...fields,
  } as PaymentMethodRecord
  const counter = await openTestSale({ settings: { covenant: { active: true }, ...settings } })
  await counter.fill({
    productList: [makeLine({ price: 2000 })],
    paymentMethodList: [method],
    selectedPaymentMethodIndex: 0,
    saleStatus: is.STATUS_WAITING_COVENANT_CPFCNPJ,
  })
  await counter.fill({ paymentValue })
  // Reads the front of the queue anew at each call; undefined means that no dialog is open, which
  // several tests rely on.
  const dialog = () => counter.getState().HelperDialog.dialogs[0]
  // Presses a button by its text. The dialog is closed before the handler runs, because the
  // handler may open the next one, and that one must stay. An unknown text fails the test and
  // names the dialog that was open.
  async function answer(text: string) {
    const button = dialog().buttons?.find(one => one.text === text)
    if (!button) throw new Error(`No button "${text}" in "${dialog().title}"`)
    counter.dispatch(dialogHide())
    await button.onClick?.()
  }
  return { ...counter, dialog, answer }
}

test('the credit counts what this sale took already, also when a code names the customer', async () => {
  const { dispatch, fill, sale, dialog, answer } = await openPayment(100)
  // Of her 500, 120 are owed and 330 are already in this sale, so 50 remain. The earlier payment
  // carries her CPF while the next line but one names her by code: both must count as the same
  // customer.
  await fill({ paymentList: [makePayment({ type: 'covenant', value: 330, customer_cpf_cnpj: JOANA })] })
  await fill({ paymentValue: 100 })
  await dispatch(confirmCovenantCpfCnpj('1001'))
  expect(dialog().text).toMatch(/Saldo insuficiente: R\$\s50,00/)
  await answer('Autorizar pagamento')
  await answer('Confirmar pagamento')
  // Paying 100 out of 50 is stored as a balance of -50, next to the limit it was measured against.
  expect(sale().paymentList[1]).toMatchObject({
    value: 100,
    idcustomer: 'joana',
    customer_cpf_cnpj: JOANA,
    covenant_balance: -50,
    covenant_limit: 500,
  })
})

test('a blocked customer beyond his credit needs one supervisor, who is audited', async () => {
  const { dispatch, getState, sale, dialog, answer } = await openPayment(300)
  await dispatch(confirmCovenantCpfCnpj(BLOCKED))
  await answer('Autorizar pagamento')
  // The supervisor's prompt is not a dialog of the queue; it waits in a state of its own, whose
  // success callback the test calls as the supervisor.
  expect(dialog()).toBeUndefined()
  await getState().HelperAskPermission.success({ iduser: 'sup' } as UserRecord, { scanned: false })
  // This second button belongs to the question about the credit. It leads straight to the
  // confirmation, since the release given a moment ago covers it.
  await answer('Autorizar pagamento')
  await answer('Confirmar pagamento')
  expect(sale().paymentList).toMatchObject([{ covenant_balance: -110 }])
  // The comparison with a list of one also proves that the credit question added no second audit
  // entry.
  expect((await db.suspiciousaction.toArray()).map(({ details }) => details)).toEqual([
    expect.stringContaining('"iduserpermission":"sup"'),
  ])
})

test('in self-service a supervisor is asked beyond the credit, whoever logged in there', async () => {
  // She has 380 left, so 400 goes 20 beyond it.
  const { dispatch, getState, dialog, answer } = await openPayment(
    400,
    {},
    { general: { saleModel: is.SALEMODEL_SELFCHECKOUT } },
  )
  await dispatch(confirmCovenantCpfCnpj(JOANA))
  await answer('Autorizar pagamento')
  expect(dialog()).toBeUndefined()
  // The permission prompt is open although somebody is logged in: at a self-checkout the login
  // does not answer for the shop.
  expect(getState().HelperAskPermission).toMatchObject({
    visible: true,
    permissionType: 'can_accept_negative_covenant',
  })
})

test('in self-service nobody pays on an account once the store has withdrawn them', async () => {
  const general = { saleModel: is.SALEMODEL_SELFCHECKOUT } as const
  const { dispatch, sale, dialog } = await openPayment(50, {}, { general, covenant: { active: false } })
  await dispatch(confirmCovenantCpfCnpj(JOANA))
  expect(dialog()).toBeUndefined()
  // The empty list shows that the methods were loaded again, and the customer got no question on
  // the way.
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, paymentMethodList: [], paymentList: [] })
})

test('the payer outlasts the question of the installments', async () => {
  const { dispatch, sale, answer } = await openPayment(90, { installments: 3 })
  await dispatch(confirmCovenantCpfCnpj(JOANA))
  await answer('Confirmar pagamento')
  // Nothing is recorded yet at this point; the payer is held outside the payment list until the
  // installments are confirmed.
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_INSTALLMENTS)
  await dispatch(confirmPaymentInstallments())
  expect(sale().paymentList).toMatchObject([{ customer_name: 'Joana Alves' }])
})

test('whoever is known by a code of letters, and has no CPF, pays in installments, too', async () => {
  const { dispatch, sale, answer, portal } = await openPayment(90, { installments: 3 })
  // This customer has neither CPF nor CNPJ, so the payer's document stays empty. That must not be
  // taken for a missing payer, or the installments would ask for the customer again without end.
  const customer = { idcustomer: 'padaria', name: 'Padaria', covenantactive: true, covenantlimit: 500 }
  await portal.script({ path: '/customer/covenant', times: 1, body: { customer } })
  await dispatch(confirmCovenantCpfCnpj('PADARIA'))
  await answer('Confirmar pagamento')
  await dispatch(confirmPaymentInstallments())
  expect(sale().paymentList).toMatchObject([{ idcustomer: 'padaria' }])
})

test('after a restart the question of the installments asks again who pays', async () => {
  const { dispatch, getState, sale, answer } = await openPayment(90, { installments: 3 })
  await dispatch(confirmCovenantCpfCnpj(JOANA))
  await answer('Confirmar pagamento')
  // Stands for the restart: the sale with its status is still there, but the payer set aside for
  // it is gone.
  clearPendingPayer(getState)
  await dispatch(confirmPaymentInstallments())
  // Without a payer the account method must not be recorded, so the sale returns to the question
  // of who pays.
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_COVENANT_CPFCNPJ, paymentList: [] })
})

test('in self-service only the right PIN pays, and the sale never holds it', async () => {
  const { dispatch, sale } = await openPayment(
    50,
    {},
    {
      general: { saleModel: is.SALEMODEL_SELFCHECKOUT },
      covenant: { active: true, requirePinOnSelfCheckout: true },
    },
  )
  await dispatch(confirmCovenantCpfCnpj(JOANA))
  await dispatch(confirmCovenantPin('123'))
  // A refused PIN also drops the waiting payment, which is why the customer is identified again
  // before the second attempt.
  expect(sale()).toMatchObject({
    paymentList: [],
    covenantPaymentData: null,
    interactiveError: 'Senha do convênio inválida.',
  })
  await dispatch(confirmCovenantCpfCnpj(JOANA))
  await dispatch(confirmCovenantPin('0123'))
  await expect.poll(() => sale().paymentList).toMatchObject([{ value: 50 }])
  // Searches the whole serialized sale for the PIN as a complete text value.
  expect(JSON.stringify(sale())).not.toContain('"0123"')
})

test('cashback is spent once, also where the Portal has yet to hear of the sale or comanda that it paid', async () => {
  const { dispatch, fill, sale, dialog, answer } = await openPayment(20, { type: 'cashback' })
  // Her cashback of 30 is reduced by 4 in a stored comanda and by 3 in a sale not yet
  // synchronized, which leaves 23. The payment of 20 fits and leaves 3, so the 15 that follow are
  // refused.
  const payments = [makePayment({ type: 'cashback', value: 4, customer_cpf_cnpj: JOANA })]
  await db.table('presale').add({ idpresale: 'comanda-12', paymentList: payments })
  const sold = { iddocument: 'sold', status: 'active', synchronization: SYNCHRONIZATION_WAITING }
  await db.document.add(sold as DocumentRecord)
  const paid = buildDocumentPayment(makePayment({ type: 'cashback', value: 3, customer_cpf_cnpj: JOANA }), 'sold')
  await db.documentpayment.add(paid)
  await dispatch(confirmCashbackCpfCnpj(JOANA))
  await answer('Confirmar pagamento')
  await fill({ paymentValue: 15 })
  await dispatch(confirmCashbackCpfCnpj(JOANA))
  expect(dialog().text).toMatch(/Saldo insuficiente: R\$\s3,00/)
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, paymentList: [{ value: 20 }] })
})

test('a refused payer is back at the methods, with the reason', async () => {
  const { dispatch, sale, portal } = await openPayment(10)
  // The malformed answer is served once and meets the first case of the loop; the other cases get
  // the regular answers. The order of the list therefore matters.
  await portal.script({ path: '/customer/covenant', times: 1, body: { customer: 'nonsense' } })
  for (const [confirm, interactiveError] of [
    [confirmCovenantCpfCnpj(JOANA), 'Houve uma falha ao consultar o cliente'],
    [confirmCovenantCpfCnpj('1004'), 'Cliente não possui convênio ativo'],
    [confirmPaymentCustomerCpfCnpj(BLOCKED), 'Cliente bloqueado'],
    [confirmCashbackCpfCnpj('12345678909'), 'Cliente não encontrado.'],
  ] as const) {
    await dispatch(confirm)
    expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD, interactiveError, paymentList: [] })
  }
})
