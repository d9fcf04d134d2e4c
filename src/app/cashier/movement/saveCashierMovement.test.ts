// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest'
import { cancelAskPermission } from '@/core/permission/askPermission'
import type { CashierMovementState } from '@/core/slices/HelperCashierMovement'
import { db } from '@/helper/Database/database'
import { makeLine, openTestSale, type TestSaleOptions } from '@/sale/engine/openTestSale'
import type { ManualMovementOperation } from '@/type/cashierMovement'
import { stubShell } from '../../../../standins/shell/stubShell'
import { closeCashierHistory, openCashierHistory, reprintCashierHistoryMovement } from './cashierHistory'
import { confirmCashierMovement } from './confirmCashierMovement'
import { handleCashierMovementKey } from './enterCashierMovement'
import { openCashierMovement } from './openCashierMovement'
import { saveCashierMovement } from './saveCashierMovement'
import { selectCashierMovementOperation, updateCashierMovement } from './updateCashierMovement'

beforeEach(() => window.history.pushState(null, '', '/Sale'))

/**
 * Carries the flags that bleed, reinforcement and expense look for, so this one method serves the
 * three operations used in these tests.
 */
const CASH = { idpaymentmethod: 'cash', name: 'Dinheiro', type: 'cash', active: 1, cashieropen: 1, cashierexpense: 1 }

/** A cashier opened with 30,00. */
async function openWizard({ settings, operator }: TestSaleOptions = {}) {
  const terminal = await openTestSale({
    settings,
    operator,
    records: {
      paymentmethod: [CASH],
      cashiercontrol: [{ idcashiercontrol: 'C', opened: new Date() }],
      cashiercontrolpaymentmethod: [
        {
          idcashiercontrolpaymentmethod: 'a',
          idcashiercontrol: 'C',
          operation: 'open',
          idpaymentmethod: 'cash',
          amount: 30,
        },
      ],
    },
  })
  const { dispatch, getState } = terminal
  const wizard = () => getState().HelperCashierMovement
  // Fills the wizard in the order an operator would: direction, operation, method, and then
  // whatever fields the test gives. Only a reinforcement goes in here.
  const answer = async (operation: ManualMovementOperation, fields: Partial<CashierMovementState>) => {
    await dispatch(openCashierMovement())
    dispatch(updateCashierMovement({ moveType: operation === 'reinforcement' ? 'in' : 'out' }))
    dispatch(selectCashierMovementOperation(operation))
    // Choosing the operation empties the method list and reloads it in the background. Index 0
    // must find a method, or saveCashierMovement returns false without storing.
    await expect.poll(() => wizard().paymentMethodList).toHaveLength(1)
    dispatch(updateCashierMovement({ paymentMethodIndex: 0, ...fields }))
  }
  // dialog reads the first of the queued dialogs at the time of the call, and is undefined when
  // there is none.
  return { ...terminal, wizard, answer, dialog: () => getState().HelperDialog.dialogs[0] }
}

// The drawer holds 30,00. Taking 30 passes because only an amount above what is available is
// refused; 30.01 is refused, and 50 passes once blocking is off. The unknown CPF is refused
// although 5 would be available.
test.each([
  { name: 'all that is there', fields: { amount: 30 }, blocks: true, refusal: undefined },
  { name: 'a cent more', fields: { amount: 30.01 }, blocks: true, refusal: 'Valor não disponível' },
  { name: 'more, where the store allows it', fields: { amount: 50 }, blocks: false, refusal: undefined },
  {
    name: 'a stranger',
    fields: { amount: 5, userIdentification: '529.982.247-25' },
    blocks: true,
    refusal: 'Usuário não encontrado',
  },
])('an expense of $name', async ({ fields, blocks, refusal }) => {
  const { dispatch, answer, dialog } = await openWizard({
    settings: { cashier: { blockMovementOutWithoutCashAvailable: blocks } },
  })
  await answer('expense', fields)
  await dispatch(saveCashierMovement())
  // One comparison covers both outcomes: a refusal shows its title and stores nothing, a success
  // shows no dialog and stores one movement.
  expect([dialog()?.title, await db.cashiercontrolmovement.count()]).toEqual([refusal, refusal ? 0 : 1])
})

test('a failing printer blocks no later movement; a repeated one counts only after three seconds', async () => {
  stubShell(async (name: string) => {
    if (name === 'print_raw') throw new Error('sem papel')
  })
  const printer = { active: true, model: 'escpos', connection: 'system', address: 'Termica' } as const
  const { dispatch, answer } = await openWizard({ settings: { printer } })
  // Moves the stored movements' creation time back, so the duplicate window can be tested without
  // waiting.
  const age = (ms: number) => db.cashiercontrolmovement.toCollection().modify({ created: new Date(Date.now() - ms) })
  await answer('reinforcement', { amount: 20 })
  // The first call sets saving before it first waits, so the second one, started in the same tick,
  // finds it set and answers false. The first answers true although its print fails.
  expect(await Promise.all([dispatch(saveCashierMovement()), dispatch(saveCashierMovement())])).toEqual([true, false])
  await answer('reinforcement', { amount: 20 })
  // Sets the stored movement to the present, so that the time spent on the first print cannot
  // carry it out of the window.
  await age(0)
  expect(await dispatch(saveCashierMovement())).toBe(false)
  // 3100 ms lies just beyond the 3000 ms window, so the same movement now counts as a new one.
  await age(3100)
  expect(await dispatch(saveCashierMovement())).toBe(true)
})

test('a receipt that still prints holds up no other movement, and closes no wizard when it ends', async () => {
  let takePaper = () => {}
  // The promise stays open until takePaper is called, which plays a printer that is still busy.
  const paper = new Promise<void>(resolve => {
    takePaper = resolve
  })
  stubShell(async (name: string) => (name === 'print_raw' ? paper : undefined))
  const printer = { active: true, model: 'escpos', connection: 'system', address: 'Termica' } as const
  const { dispatch, answer, wizard } = await openWizard({ settings: { printer } })
  const saves = []
  // Different amounts keep the duplicate check from refusing the second movement.
  for (const amount of [20, 5]) {
    await answer('reinforcement', { amount })
    // Not awaited here, since the save ends only after its receipt. The closed wizard in the next
    // line is the sign that the movement was stored.
    saves.push(dispatch(saveCashierMovement()))
    await expect.poll(() => wizard().visible).toBe(false)
  }
  const movements = await db.cashiercontrolmovement.toArray()
  // sort() without a comparator compares as text, which puts 20 before 5.
  expect(movements.map(({ amount }) => amount).sort()).toEqual([20, 5])

  await answer('reinforcement', { amount: 7 })
  // Frees both receipts while a third movement is being entered. The wizard must stay open with
  // its 7, because a save closes it before printing and not after.
  takePaper()
  expect(await Promise.all(saves)).toEqual([true, true])
  expect(wizard()).toMatchObject({ visible: true, amount: 7 })
})

test('a bleed whose permission is not given leaves no operation chosen', async () => {
  const { dispatch, answer, wizard } = await openWizard({ operator: { can_perform_bleed: 0 } })
  await answer('bleed', {})
  // Cancelling runs the give-up path, which clears the operation and goes back to its step, at
  // index 1.
  dispatch(cancelAskPermission())
  expect(wizard()).toMatchObject({ operation: null, stepActiveIndex: 1, operationAuthorized: false })
})

test('the amount stops below 100.000,00, and a store may have its direction confirmed', async () => {
  const { dispatch, answer, dialog } = await openWizard({ settings: { cashier: { askMovementConfirmation: true } } })
  await answer('reinforcement', {})
  // Key 57 is the digit 9. Seven presses give 99.999,99; the eighth would pass the limit and is
  // dropped, leaving the amount as it was.
  for (let press = 1; press <= 8; press += 1) dispatch(handleCashierMovementKey({ keyCode: 57, actions: [] }))
  // With the setting on, this only opens the dialog, so nothing is stored until its button is
  // pressed.
  await dispatch(confirmCashierMovement())
  expect(await db.cashiercontrolmovement.count()).toBe(0)
  // The label carries a non-breaking space between currency and amount, as the confirmation builds
  // it. If no button matched, nothing would be stored and the last expectation would fail.
  await dialog()
    .buttons?.find(({ text }) => text === 'Sim, colocar R$\u00a099.999,99')
    ?.onClick?.()
  expect(await db.cashiercontrolmovement.toArray()).toMatchObject([{ amount: 99_999.99, movetype: 'in' }])
})

test('a receipt shown on screen leads back to the open sale', async () => {
  const { dispatch, answer, fill, sale } = await openWizard({
    settings: { printer: { active: true, model: 'screen' } },
  })
  await fill({ productList: [makeLine()] })
  await answer('bleed', { amount: 10 })
  await dispatch(saveCashierMovement())
  // The receipt covers the sale: the status behind it must be the one of entering products, and
  // the product list must survive.
  const shown = {
    saleStatus: 'STATUS_WAITING_SCREEN_PRINTER',
    statusBehindPrintout: { saleStatus: 'STATUS_WAITING_PRODUCT' },
    productList: [{ idproduct: 'rice' }],
  }
  expect(sale()).toMatchObject(shown)

  // Also from a history that was opened twice.
  for (const step of [openCashierMovement, openCashierHistory, closeCashierHistory, openCashierHistory])
    await dispatch(step())
  // Printing from the history must lead back to the sale as well, not to the history or the wizard
  // that were opened in between.
  await dispatch(reprintCashierHistoryMovement())
  expect(sale()).toMatchObject(shown)
})
