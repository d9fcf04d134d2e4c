import { expect, onTestFinished, test, vi } from 'vitest'
import { db } from '@/helper/Database/database'
import { fetchCustomerBills } from '@/payment/portal/receivables'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { SettingsPatch } from '@/type/HelperSettings'
import { startCardTerminal } from '../../../../standins/card'
import { startReceivablePayment } from './startReceivablePayment'

/** The customer pays R$ 50,00 of his bills with a card. */
async function payBillsByCard() {
  const card = await startCardTerminal()
  onTestFinished(() => card.close())
  const { dispatch, getState, fill } = await openTestSale({
    settings: { tef: card.settings('paygo') as SettingsPatch['tef'] },
  })
  await fill({ customerBillPaymentData: await fetchCustomerBills('24815360294') })
  const method = { idpaymentmethod: 'debit', active: 1, name: 'Débito', type: 'debit-card', tefmodel: 'paygo' }
  await dispatch(startReceivablePayment(method))
  const dialog = () => getState().HelperDialog.dialogs.at(-1)
  const confirm = () => {
    getState().HelperValueGetter.onConfirm?.(50, '50,00')
    dialog()
      ?.buttons?.find(({ text }) => text === 'Confirmar')
      ?.onClick?.()
  }
  return { card, confirm, dialog }
}

test('a card that was charged for bills which the full disk did not take is named to the operator', async () => {
  const { confirm, dialog } = await payBillsByCard()
  vi.spyOn(db.meta, 'put').mockRejectedValue(new Error('Disco cheio.'))
  confirm()
  await expect.poll(() => dialog()?.text).toContain('O cartão foi cobrado (R$ 50,00, NSU 000000001)')
})

test('a refused card says so line by line', async () => {
  const { card, confirm, dialog } = await payBillsByCard()
  card.play({ message: 'Saldo < 50' })
  confirm()
  const text = 'Erro retornado pela PayGO:<br/>Saldo &lt; 50<br/>(Status: 5)'
  await expect.poll(dialog).toMatchObject({ title: 'Falha no pagamento', text })
})
