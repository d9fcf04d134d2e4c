// @vitest-environment jsdom
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, test } from 'vitest'
import { createAppStore } from '@/core/store'
import { db } from '@/helper/Database/database'
import { DepositView } from './DepositView'

// The stored hotkey is the text 113, the key code of F2, and the button must show the key's name.
test('a payment method has its key for a deposit, also where the Portal sends the code as text', async () => {
  // Has cash register income and no tefmodel, so the view's filter lets it through.
  const cash = { idpaymentmethod: 'dinheiro', name: 'Dinheiro', type: 'cash', active: 1, cashierincome: 1 } as const
  await db.paymentmethod.add({ ...cash, hotkey: '113' })
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  root.render(
    <Provider store={createAppStore()}>
      <DepositView />
    </Provider>,
  )
  // Polls because the methods are read from the database after the first drawing.
  await expect.poll(() => document.querySelector('.OrderDeposit .hotkey')?.textContent).toBe('F2')
  root.unmount()
})
