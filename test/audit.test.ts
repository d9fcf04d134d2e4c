/*
 * Sells one item, discounts it, cancels the sale, and then reads what the terminal uploaded to the
 * Portal's synchronize paths. Uploads run in the background, so each table is polled before its
 * contents are compared. The attempt id in the audit details is the thread that ties the discount,
 * the cancellation and the live event together.
 */
import { afterEach, expect, test } from 'vitest'
import { waitFor } from './operator/ShellProcess'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal | undefined
afterEach(async () => {
  await terminal?.close()
  terminal = undefined
})

type Row = Record<string, unknown>

/** The records of all uploads to a path, oldest first. */
const uploadsOf = async ({ portal }: Terminal, table: string) =>
  (await portal.calls(`/synchronize/${table}`)).flatMap(({ fields }) => fields[table] as Row[])

test('a discount and the cancellation of its sale reach the store within seconds, tied together', async () => {
  const general = { enableLiveSaleEvents: true }
  terminal = await openTerminal({ operator: 'sup', saleModel: 'SALEMODEL_TRADITIONAL', settings: { general } })
  await terminal.scan('7891000000106')
  await terminal.reach('SceneSale', ({ productList }) => productList.length === 1)
  await terminal.action('PRODUCT_DISCOUNT')
  // This scan picks the line to discount and adds no second one.
  await terminal.scan('7891000000106')
  await terminal.see(/informe o valor do desconto/i)
  // 100 means 1,00, which brings the can from 4,50 to 3,50.
  await terminal.type('100')
  await terminal.press('Enter')
  await terminal.see('3,50')
  await terminal.action('CANCEL_OPEN_SALE')
  await terminal.see(/deseja cancelar a venda atual/i)
  await terminal.press('Enter')

  // A constant keeps the narrowed type inside the callbacks, where the variable could be undefined
  // again.
  const pos = terminal
  await waitFor(async () => (await uploadsOf(pos, 'suspiciousaction')).length >= 2, 10_000)
  const actions = await uploadsOf(pos, 'suspiciousaction')
  expect(actions.map(({ actiontype }) => actiontype)).toEqual(['apply-discount-item', 'cancel-unfinished-sale'])
  const attempts = actions.map(({ details }) => JSON.parse(String(details)).sale_attempt_id)
  expect(attempts).toEqual([expect.stringMatching(/^[0-9a-f-]{36}$/), attempts[0]])

  await waitFor(async () => (await uploadsOf(pos, 'saleliveevent')).length >= 2, 10_000)
  const events = await uploadsOf(pos, 'saleliveevent')
  expect(events.filter(({ event_type }) => event_type === 'sale_cancelled')).toMatchObject([
    { sale_attempt_id: attempts[0] },
  ])
}, 120_000)
