import { expect, onTestFinished, test, vi } from 'vitest'
import { db } from '@/helper/Database/database'
import { fetchCustomerBills } from '@/payment/portal/receivables'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { SettingsPatch } from '@/type/HelperSettings'
import { startCardTerminal } from '../../../../standins/card'
import { startReceivablePayment } from './startReceivablePayment'

test('a card that was charged for bills which the full disk did not take is named to the operator', async () => {
  const card = await startCardTerminal()
  onTestFinished(() => card.close())
  const { dispatch, getState, fill } = await openTestSale({
    settings: { tef: card.settings('paygo') as SettingsPatch['tef'] },
  })
  await fill({ customerBillPaymentData: await fetchCustomerBills('24815360294') })
  const method = { idpaymentmethod: 'debit', active: 1, name: 'Débito', type: 'debit-card', tefmodel: 'paygo' }
  await dispatch(startReceivablePayment(method))
  vi.spyOn(db.meta, 'put').mockRejectedValue(new Error('Disco cheio.'))
  getState().HelperValueGetter.onConfirm?.(50, '50,00')
  const dialog = () => getState().HelperDialog.dialogs.at(-1)
  dialog()
    ?.buttons?.find(({ text }) => text === 'Confirmar')
    ?.onClick?.()
  await expect.poll(() => dialog()?.text).toContain('O cartão foi cobrado (R$ 50,00, NSU 000000001)')
})
