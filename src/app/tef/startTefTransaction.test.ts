/*
 * Drives charges, reversals and card operations against a simulated card terminal and a real sale
 * state. `openCounter` sets up both for one terminal model; `card.play` then says how the terminal
 * behaves next, and the tests compare its ledger with what the sale keeps: payments, the pending
 * marker, the lock and the dialogs. The tests in the loop hold for four models. The first group
 * deals with the clients that exchange IntPos texts, the second with SiTef, where the cards of a
 * sale share one record and one lock.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { dialogHide } from '@/core/slices/dialogQueue'
import { valueGetterCancel } from '@/core/valueGetter/valueGetter'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { reverseTefPayment } from '@/sale/engine/cancellation/reverseTefPayment'
import { makeLine, makePayment, openTestSale } from '@/sale/engine/openTestSale'
import { isSaleLocked } from '@/sale/engine/state/runSaleCommand'
import type { PaymentMethodRecord } from '@/type/database'
import { startCardTerminal } from '../../../standins/card'
import { stubShell } from '../../../standins/shell/stubShell'
import { cancelTefTransaction } from './cancelTefTransaction'
import { openTefMenu, runCardOperation, startTefAdministrativeMenu, startTefCardOperation } from './cardOperations'
import { interruptTefTransaction } from './cardWait'
import { finalizeTefTransaction } from './heldTransactions'
import { readTefPinPadCpf } from './readPinPad'
import { finalizeSiTefPendingTransactions } from './siTef/finalizeSiTefPendingTransactions'
import { markSaleRecordDue, readSaleRecord } from './siTef/fiscalRecords'
import { acquireSiTefLock, isSiTefLockHeld, runWithSiTefSaleLock } from './siTef/siTefLock'
import { startTefTransaction } from './startTefTransaction'
import { getTefPending, getUnregisteredCharges } from './tefPending'

const CREDIT: PaymentMethodRecord = { idpaymentmethod: 'credito', active: 1, name: 'Crédito', type: 'credit-card' }

// A test that fails halfway would otherwise leave its fake clock to the next one.
afterEach(() => void vi.useRealTimers())

/** A sale of R$ 100,00 at a terminal of this model. */
async function openCounter(model: string) {
  const card = await startCardTerminal()
  // Registered before the sale is opened, so that the terminal is closed even if the rest of the
  // setup fails.
  onTestFinished(() => card.close())
  const counter = await openTestSale({ settings: { tef: card.settings(model), printer: { active: false } } })
  const { getState, dispatch, fill, sale } = counter
  // Several tests count on this total of 100: cards of 30 and 20 leave 50 to pay, and 30 and 70
  // complete the sale.
  await fill({ productList: [makeLine({ price: 100 })] })
  const charge = (value: number, method: Partial<PaymentMethodRecord> = {}, installments = 1) =>
    startTefTransaction(getState(), dispatch, { ...CREDIT, ...method }, value, installments)
  // Charges and also enters the payment in the sale, which `charge` leaves to the test. The list
  // is read after the charge has ended, so that payments removed in the meantime don't come back.
  const pay = async (value: number) => {
    const payment = makePayment({ ...(await charge(value)), type: 'credit-card', value })
    await fill({ paymentList: [...sale().paymentList, payment] })
    return payment
  }
  const finalize = (confirm: boolean) => finalizeTefTransaction(getState(), dispatch, confirm)
  // One entry for each charge, oldest first: `['undone', 'confirmed']` means that the first card
  // was taken back and the second stands. A reversal changes the entry of its charge and adds
  // none.
  const states = () => card.ledger().map(({ state }) => state)
  return { ...counter, card, charge, pay, finalize, states }
}

for (const model of ['elgin', 'scope', 'paygo', 'sitef']) {
  test(`${model}: a charge is complete, leaves its marker, and can be reversed`, async () => {
    const { pay, finalize, states, getState, dispatch, sale } = await openCounter(model)
    const payment = await pay(1234.5)
    expect(payment).toMatchObject({ tefmodel: model, card_bin: '412345', card_nsu: '000000001' })
    expect(payment.customer_print).toContain('VIA DO CLIENTE\nMODELO CREDITO')
    // Until `finalize` the marker names the approved charge, NSU included, so that the approval
    // can be traced if the sale breaks off here.
    expect(getTefPending()).toMatchObject({ status: 'returned', result: { card_nsu: payment.card_nsu } })
    await finalize(true)
    expect([states(), sale().loading]).toEqual([['confirmed'], false])
    await cancelTefTransaction(getState(), dispatch, payment)
    expect(states()).toEqual(['reversed'])
  })

  test(`${model}: a refusal, a lost answer and an approval without NSU charge nothing`, async () => {
    const { card, charge, finalize, sale } = await openCounter(model)
    // The pattern below covers the wording of all four models. What counts is the state after each
    // failure: no marker, and a sale that is no longer loading.
    for (const behaviour of [{ message: '<b>Saldo' }, { lose: true }, { result: { card_nsu: '' } }]) {
      card.play(behaviour)
      await expect(charge(3)).rejects.toThrow(/Saldo|negada|ilegível|parou|falha no pagamento/)
      expect([getTefPending(), sale().loading]).toEqual([null, false])
    }
    // The slow answer keeps the first charge running while the second begins. The second has to be
    // refused and not queued. The terminal then counts 7: neither 14, nor 10 with one of the
    // failed charges of 3.
    card.play({ inHalves: true })
    const [first, second] = await Promise.allSettled([charge(7), charge(7)])
    expect([first.status, second.status]).toEqual(['fulfilled', 'rejected'])
    await finalize(true)
    expect([card.charged(), card.held()]).toEqual([7, []])
  })
}

test('an unknown model neither charges nor reverses', async () => {
  // The two refusals name different causes: the charge fails for the configured model, the
  // reversal for the payment itself.
  const { charge, getState, dispatch } = await openCounter('')
  await expect(charge(3)).rejects.toThrow('Não é possível iniciar uma transação com o modelo de TEF configurado.')
  const reversal = cancelTefTransaction(getState(), dispatch, { tefmodel: 'getnet' })
  await expect(reversal).rejects.toThrow('O estorno deste pagamento não está disponível neste terminal.')
})

describe('IntPos clients', () => {
  // Lines that the request must contain for a charge of 19.99 in 3 installments; the amount
  // travels in cents, as 1999. The last acquirer contains a line break and would open a second
  // `003-000` line. It has to end up as one line, `X 003-000 = 1`, beside the true amount.
  const REQUESTS = [
    { model: 'elgin', method: { acquirer: 'itau' }, lines: ['000-000 = PIX', '010-000 = PIX'] },
    { model: 'scope', method: { acquirer: 'ITI', type: 'pix' }, lines: ['010-000 = PIX ITAU', '011-000 = 50'] },
    { model: 'scope', method: { acquirer: 'REDE' }, lines: ['010-000 = REDECARD', '011-000 = 11', '732-000 = 3'] },
    { model: 'paygo', method: { acquirer: 'x\r\n003-000 = 1' }, lines: ['003-000 = 1999', '010-000 = X 003-000 = 1'] },
  ]
  test.for(REQUESTS)('$model sends $lines', async ({ model, method, lines }) => {
    const { card, charge } = await openCounter(model)
    await charge(19.99, method, 3)
    // Split into lines first, so that a text counts only as a whole line and not as part of
    // another one. Order and further lines don't matter.
    expect(card.calls()[0]?.split('\r\n')).toEqual(expect.arrayContaining(lines))
  })

  test('a reversal that finds no folder of its client says so in two lines', async () => {
    const { dispatch, getState } = await openTestSale()
    const message = 'Diretorio de integração não encontrado: C:/Tef_Dial<br/>Verifique se o Scope foi instalado.'
    // Only `intpos_open` fails. The message has to reach the caller unchanged, with its `<br/>`,
    // and as a refused outcome instead of an exception.
    stubShell(async name => {
      if (name === 'intpos_open') throw new Error(message)
    })
    const payment = makePayment({ tefmodel: 'scope', card_nsu: '1' })
    expect(await reverseTefPayment(dispatch, getState(), payment)).toEqual({ outcome: 'refused', message })
  })

  test('a request that was given up is not carried out later', async () => {
    const { card, charge } = await openCounter('paygo')
    // The client would start long after the time limit. The empty list of calls shows that it
    // never took the request, so no charge can follow and the marker may go.
    card.play({ startMs: 60_000 })
    await expect(charge(5)).rejects.toThrow('resposta da PayGo após o tempo limite')
    expect([card.calls(), getTefPending()]).toEqual([[], null])
  })

  test('nobody has to wait two minutes for a client that was closed', async () => {
    const { card, charge, dispatch, getState, sale } = await openCounter('elgin')
    card.play({ startMs: 600_000 })
    // Just these two timers are faked, and the fake clock also moves along with the real one.
    // Short waits therefore still end by themselves, while the long ones can be skipped.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
    // The expectation is attached before the operator gives up, so that the rejection never goes
    // unhandled; it is awaited further down.
    const charging = expect(charge(5)).rejects.toThrow('Cancelado pelo operador.')
    await expect.poll(() => sale().loadingText).toBe('Iniciando comunicação...')
    await vi.advanceTimersByTimeAsync(60_000)
    await expect.poll(() => sale().tefCancelableWaiting).toBe(true)
    dispatch(interruptTefTransaction())
    // The button is taken before `dialogHide`, which removes its dialog from the queue. Hiding and
    // then calling `onClick` stands for the operator's click.
    const button = getState().HelperDialog.dialogs[0]?.buttons.find(({ text }) => text === 'Desistir')
    dispatch(dialogHide())
    button?.onClick?.()
    await charging
    expect([card.calls(), getTefPending(), sale().tefCancelableWaiting]).toEqual([[], null, false])
  })

  test('an approval of another amount pays nothing and is undone', async () => {
    const { card, charge, states } = await openCounter('paygo')
    // The reply claims 1 cent for a charge of 10.00. The ledger shows the charge as undone
    // afterwards, and the next card of 10 is unaffected.
    card.play({ fields: { '003-000': 1 } })
    await expect(charge(10)).rejects.toThrow('aprovou R$ 0,01 em vez de R$ 10,00')
    expect(getTefPending()).toBeNull()
    await charge(10)
    // Nobody called `finalize` here: PayGo has its charge confirmed by the end of `charge`,
    // whereas a SiTef charge stays open until the sale ends.
    expect(states()).toEqual(['undone', 'confirmed'])
  })

  test('an approval that does not repeat the identifier of its request pays', async () => {
    const { card, charge, states } = await openCounter('paygo')
    // `undefined` takes the line out of the reply altogether.
    card.play({ fields: { '001-000': undefined } })
    expect(await charge(10)).toMatchObject({ card_nsu: '000000001' })
    expect(states()).toEqual(['confirmed'])
  })

  test('the BIN stands in front of a card number that Scope has masked', async () => {
    const { card, charge } = await openCounter('scope')
    // Masking has turned the first six digits into zeros. The BIN replaces them: 515590 and
    // `000000******1234` give `515590******1234`.
    card.play({ result: { card_bin: '515590', card_number: '000000******1234' } })
    expect(await charge(30)).toMatchObject({ card_bin: '515590', card_number: '515590******1234' })
  })

  test("Scope's reply is read whole although it pauses, and its short receipt gives the BIN", async () => {
    const { card, charge, getState, dispatch, finalize } = await openCounter('scope')
    // This time the BIN field holds only zeros, so the six digits have to come from the card
    // number in the short receipt.
    const result = { card_bin: '000000', card_number: '000000******1234', short_print: 'VISA   515590******1234 X' }
    card.play({ inHalves: true, result })
    const charged = await charge(30, {}, 3)
    expect(charged).toMatchObject({ card_nsu: '000000001', card_bin: '515590', card_number: '515590******1234' })
    // Start and end of the receipt are both checked, since a reply that was read after its first
    // half would lack the end.
    expect(charged.store_print).toMatch(/^REDE MODELO.*AUT \d+$/s)
    expect(card.calls()[0]).toMatch(/011-000 = 11\r.*018-000 = 3\r.*731-000 = 0\r\n732-000 = 3\r/s)
    // With the `m` flag, `^` matches at each line start, so none of these fields may begin a line
    // of the request.
    expect(card.calls()[0]).not.toMatch(/^(737|738|749)-/m)

    // What was paid in instalments goes back as that.
    await finalize(true)
    // The result of the charge is completed with type, value and installments, because the
    // reversal is built from the payment: its 3 must reappear in `018-000`.
    const paid = { ...charged, type: 'credit-card', value: 30, installments: 3 }
    await cancelTefTransaction(getState(), dispatch, makePayment(paid))
    // The request of the charge is in the list, too, so the reversal is found by its first line.
    const reversal = card.calls().find(call => call.startsWith('000-000 = CNC'))
    expect(reversal).toMatch(/018-000 = 3\r.*731-000 = 11\r/s)
  })

  test('a charge that its client leaves unanswered is given up, and the next card undoes what it did', async () => {
    const { card, charge, states, dispatch, getState, sale } = await openCounter('paygo')
    // The client takes the request but answers late: unlike a request that was never taken, this
    // one may still become a charge after the operator has given up.
    card.play({ delayMs: 1500 })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
    const unanswered = expect(charge(10)).rejects.toThrow('PayGo não respondeu.<br>Confira no menu')
    await expect.poll(() => sale().loadingText).toBe('__hide')
    await vi.advanceTimersByTimeAsync(60_000)
    await expect.poll(() => sale().tefCancelableWaiting).toBe(true)
    // The first answer must leave the wait running, or the same question couldn't be asked a
    // second time. Only the second answer ends it.
    for (const answer of ['Continuar esperando', 'Desistir']) {
      dispatch(interruptTefTransaction())
      const button = getState().HelperDialog.dialogs[0]?.buttons.find(({ text }) => text === answer)
      dispatch(dialogHide())
      button?.onClick?.()
    }
    await unanswered
    expect([sale().tefCancelableWaiting, getState().HelperLoading.show]).toEqual([false, false])
    // The terminal has carried out the charge that the sale gave up. It stays open until the next
    // charge undoes it, before its own is confirmed.
    await expect.poll(states).toEqual(['open'])
    await charge(10)
    expect(states()).toEqual(['undone', 'confirmed'])
  })

  test('a client that has taken the request is not given up for a late acknowledgement', async () => {
    const { card, charge, states } = await openCounter('paygo')
    card.play({ acknowledgesAfterMs: 1000 })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
    const charging = charge(10)
    await expect.poll(() => card.calls().length).toBe(1)
    // Each look into the folder takes its real time.
    for (let polls = 0; polls < 16; polls += 1) {
      await vi.advanceTimersByTimeAsync(500)
      await pause(20)
    }
    expect(await charging).toMatchObject({ card_nsu: '000000001' })
    expect(states()).toEqual(['confirmed'])
  })

  test('an approved charge whose confirmation is not acknowledged keeps its marker', async () => {
    const { card, charge } = await openCounter('paygo')
    card.play({ silentConfirmation: true })
    // The money may have been taken, so the error names amount and NSU, and the marker stays.
    // After a refusal it would be gone.
    await expect(charge(5)).rejects.toThrow('R$ 5,00, NSU 000000001')
    expect(getTefPending()).toMatchObject({ status: 'returned', result: { card_nsu: '000000001' } })
  })
})

describe('SiTef', () => {
  test('a prompt that is given up leaves the first card in the sale, and another one pays the rest', async () => {
    const { card, pay, charge, finalize, dispatch, getState, sale, states } = await openCounter('sitef')
    await pay(30)
    card.play({ prompt: 'Código de segurança' })
    const second = charge(20)
    await expect.poll(() => getState().HelperValueGetter.visible).toBe(true)
    dispatch(valueGetterCancel())
    // Giving up a prompt ends in a `TefError`, for which the charge doesn't undo the sale's
    // record. That is why the card of 30 is still open below.
    await expect(second).rejects.toThrow('Cancelado pelo operador.')
    await pay(20)
    // 30 and 20 of 100 are paid, which leaves 50. The lock stays held as long as the sale has open
    // charges.
    expect([states(), sale().totalRemaining, isSiTefLockHeld()]).toEqual([['open', 'open'], 50, true])
    await finalize(true)
    expect([states(), getState().HelperDialog.dialogs]).toEqual([['confirmed', 'confirmed'], []])
  })

  test('a reversal confirms the other card, which no undo names any more, and frees the lock', async () => {
    const { pay, finalize, getState, dispatch, states } = await openCounter('sitef')
    await pay(50)
    // The argument is awaited first, so both cards are open when the reversal starts. Its
    // confirmation closes the shared record: the 50 is confirmed with it, and `finalize(false)`
    // finds nothing left to undo.
    await cancelTefTransaction(getState(), dispatch, await pay(40))
    expect([await finalize(false), states(), isSiTefLockHeld()]).toEqual([[], ['confirmed', 'reversed'], false])
  })

  // Without another card, the 30 is undone before the 50 is charged. With a card of 20 beside it,
  // undoing would take back the 20 as well, so the 30 is confirmed with the others, kept as an
  // unregistered charge, and told in one dialog.
  test.for([
    { name: 'it is undone', others: [], becomes: ['undone', 'confirmed'], kept: [] },
    {
      name: 'it stays and is told where another card would be undone with it',
      others: [20],
      becomes: ['confirmed', 'confirmed', 'confirmed'],
      kept: [30],
    },
  ])(
    'nobody pays a card that was taken back beside the next one, though its reversal was refused: $name',
    async ({ others, becomes, kept }) => {
      const { card, pay, finalize, dispatch, getState, sale, states } = await openCounter('sitef')
      for (const value of [30, ...others]) await pay(value)
      card.play({ operation: 'reverse', message: 'Negado' })
      dispatch(cancelPayment(0))
      // `cancelPayment` isn't awaited, so the test waits until the payment has left the list and
      // the sale is unlocked again. Only then may the next card begin.
      await expect.poll(() => [sale().paymentList.length, isSaleLocked(getState)]).toEqual([others.length, false])
      await pay(50)
      await finalize(true)
      expect([states(), getUnregisteredCharges().map(({ paymentData }) => paymentData?.paymentValue)]).toEqual([
        becomes,
        kept,
      ])
      expect(getState().HelperDialog.dialogs).toHaveLength(kept.length)
    },
  )

  test('a Pix without NSU leaves the sale, and is kept for the operator to settle', async () => {
    const { card, charge, pay, fill, finalize, dispatch, sale, states } = await openCounter('sitef')
    card.play({ result: { card_nsu: '' } })
    // A card without NSU is rejected, but a Pix without one counts as charged and enters the sale.
    await fill({ paymentList: [makePayment({ ...(await charge(30, { type: 'pix' })), type: 'pix', value: 30 })] })
    dispatch(cancelPayment(0))
    await expect.poll(() => sale().paymentList).toEqual([])
    await pay(100)
    await finalize(true)
    // The Pix was confirmed together with the card of 100, although the sale no longer lists it.
    // The unregistered charge of 30 is what tells the operator about it.
    expect([states(), getUnregisteredCharges()]).toMatchObject([
      ['confirmed', 'confirmed'],
      [{ paymentData: { paymentValue: 30 } }],
    ])
  })

  test('a due record is confirmed before the next sale charges, and never undone', async () => {
    const { card, charge, finalize, dispatch, states } = await openCounter('sitef')
    await charge(10)
    await runWithSiTefSaleLock(async () => {}, 'end') // as a new start finds the lock
    // Due means that the sale has decided to confirm. From here on the charge of 10 may only be
    // confirmed, even if SiTef can't be reached at first.
    await markSaleRecordDue()
    card.play({ operation: 'configure', code: -5 })
    await expect(dispatch(finalizeSiTefPendingTransactions())).rejects.toThrow('Sem comunicação com o SiTef.')
    await charge(20)
    // The new charge has settled the due record first and opened one of its own. Undoing therefore
    // names only the card of 20, and no record is left behind.
    expect(await finalize(false)).toMatchObject([{ card_nsu: '000000002', value: 20 }])
    expect([states(), readSaleRecord()]).toEqual([['confirmed', 'undone'], null])
  })

  test('an approval that a power cut and a failed check left open is not confirmed with the next card', async () => {
    const { card, charge, pay, finalize, dispatch, states } = await openCounter('sitef')
    await charge(10)
    await runWithSiTefSaleLock(async () => {}, 'end') // as a new start finds the lock
    // Without the due mark the same leftover goes the other way: the failed check leaves the 10
    // open, and the next card has it undone, so that `finalize(true)` confirms the 20 alone.
    card.play({ operation: 'configure', code: -5 })
    await expect(dispatch(finalizeSiTefPendingTransactions())).rejects.toThrow('Sem comunicação com o SiTef.')
    await pay(20)
    await finalize(true)
    expect(states()).toEqual(['undone', 'confirmed'])
  })

  test('nothing is asked on a PinPad that is not there', async () => {
    const { card, getState, dispatch } = await openCounter('sitef')
    // The reading checks for a PinPad before it starts the interactive function, and stops there.
    card.pinPad.plug(false)
    await expect(readTefPinPadCpf(getState(), dispatch)?.promise).rejects.toThrow('Não há um PinPad operacional')
  })

  test('after the hold has run out the menu confirms no card, and the next check undoes it', async () => {
    const { pay, dispatch, getState, states, sale } = await openCounter('sitef')
    // Faked before the payment, because the timer of the hold is set when the charge ends and has
    // to run on this clock.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
    await pay(10)
    // This place in the queue gives up after 120,000 ms, long before the hold ends at 1,800,000
    // ms. When its turn comes it passes itself on; if it didn't, the menu below would never get
    // the lock.
    const refused = expect(acquireSiTefLock()).rejects.toThrow('O TEF está ocupado')
    await vi.advanceTimersByTimeAsync(1_800_000)
    await refused
    vi.useRealTimers()

    const menu = dispatch(startTefAdministrativeMenu())
    // The second dialog appears only after the first was answered, so each round waits for its own
    // text and reads the button anew.
    for (const text of ['1 - Teste de comunicação', 'Confirmar']) {
      const readButton = () => getState().HelperDialog.dialogs[0]?.buttons[0]
      await expect.poll(() => readButton()?.text).toBe(text)
      const button = readButton()
      dispatch(dialogHide())
      button?.onClick?.()
    }
    await menu
    // The menu has confirmed its own fiscal record only. The card of 10 is still open, and the
    // check below undoes it and removes its payment from the sale.
    expect(states()).toEqual(['open'])
    expect(await dispatch(finalizeSiTefPendingTransactions())).toBe(1)
    expect([states(), sale().paymentList]).toEqual([['undone'], []])
  })

  test('behind a first card the menu is refused at once, also while the customer types, and the sale goes on', async () => {
    const { card, pay, finalize, dispatch, getState, states, sale } = await openCounter('sitef')
    await pay(30)
    await dispatch(openTefMenu())
    expect(sale().interactiveError).toContain('O TEF está ocupado')
    // The reading runs inside the lock that the first card holds and leaves it held. The menu asks
    // for a lock of its own, so it is refused at once instead of waiting in the queue.
    const typed = expect(readTefPinPadCpf(getState(), dispatch)?.promise).rejects.toThrow()
    await expect.poll(() => card.pinPad.asked()).toBe('cpf')
    await expect(dispatch(startTefAdministrativeMenu())).rejects.toThrow('O TEF está ocupado')
    await typed
    await pay(70)
    await finalize(true)
    expect(states()).toEqual(['confirmed', 'confirmed'])
  })

  test('a Pix is cancelled quietly at any time', async () => {
    const { card, charge, dispatch, sale } = await openCounter('sitef')
    card.play({ delayMs: 60_000 })
    const pix = charge(5, { type: 'pix' })
    // No clock is moved here: a Pix can be cancelled from the start, while the IntPos tests let a
    // minute pass first.
    await expect.poll(() => sale().tefCancelableWaiting).toBe(true)
    dispatch(interruptTefTransaction())
    // The code sets the operator's cancel apart from a failure; the empty ledger shows that
    // nothing was charged.
    await expect(pix).rejects.toMatchObject({ code: 'PIX_TRANSACTION_CANCELLED' })
    expect([card.ledger(), sale().tefCancelableWaiting]).toEqual([[], false])
  })

  test('a card operation waits for the end of the sale', async () => {
    const { card, dispatch, sale } = await openCounter('sitef')
    await dispatch(runCardOperation('invoice-payment'))
    // No card has been charged yet: the item in the sale is enough to block the operation before
    // the terminal is called.
    expect(sale().interactiveError).toBe('Finalize ou cancele a venda antes de iniciar uma operação de cartão.')
    expect(card.calls()).toEqual([])
  })

  test('installments are answered without the operator, and a card operation confirms itself', async () => {
    const { charge, finalize, dispatch, states } = await openCounter('sitef')
    expect(await charge(90, {}, 3)).toMatchObject({ card_installments: 3 })
    // The sale has to end first, since its open card holds the lock and the card operation would
    // be refused.
    await finalize(true)
    await expect(dispatch(startTefCardOperation(''))).rejects.toThrow('não está configurado')
    await dispatch(startTefCardOperation(310, '1.200,00'))
    // The second entry is confirmed without a `finalize`, as a card operation belongs to no sale.
    expect(states()).toEqual(['confirmed', 'confirmed'])
  })
})
