/*
 * Fills a terminal with 20,000 sales over 20 shifts and then times three things a cashier waits
 * for: the balance at a bleed, the change after the last payment and the monthly report. Each is
 * driven through the real screens. The balance and the report are set beside a bare read of the
 * same tables, the change beside a single frame. The report comes last because it leaves the sale
 * screen for the menu. Functions given to evaluate run in the page and can use only their
 * arguments and what the page has.
 */
import type { AppState } from '../src/app/core/store'
import { openTerminal, type Terminal } from '../test/terminal'
import { payInCash } from './measurePayment'
import { scanLine } from './measureScan'
import { timeToPaint } from './paintClock'
import { type Figure, inMs, inTimes, median } from './statistics'

const DOCUMENTS = 20_000
/**
 * Both the size of a batch and the number of sales in the open shift, as each batch stands for one
 * day.
 */
const OF_TODAY = 1000
const DAY_MS = 86_400_000
const SAMPLES = 9
const REPORTS = 3

type TimedWindow = { getState: () => AppState; balanceTime: Promise<number> }

/** The figures of a cashier that has a month of sales behind it. */
export async function measureCashier(tell: (figures: Figure[]) => void): Promise<void> {
  const terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    operator: 'sup',
    products: 100,
    settings: { cashier: { showBalanceOnBleed: true, blockOnBleedLimit: true, maxCashForBleed: 900_000 } },
  })
  try {
    // The first sale of a series looks through all stored documents, once.
    await sell(terminal, 1)
    // One transaction for each thousand sales: 20 calls, with first going 0, 1000 and so on up to
    // 19,000. A document alone carries about 10,000 characters of XML, so a batch is already some
    // ten million.
    for (let first = 0; first < DOCUMENTS; first += OF_TODAY) await terminal.evaluate(storeSales, first, OF_TODAY)
    tell([await measureBalance(terminal)])
    tell([await measureChange(terminal)])
    tell([await measureReport(terminal)])
  } finally {
    await terminal.close()
  }
}

/** The bleed shows the balance of every method: from its Enter until they are there. */
async function measureBalance(terminal: Terminal): Promise<Figure> {
  const times: number[] = []
  const bare: number[] = []
  // Read after the sales are stored, because the first batch moves the opening back by ten hours.
  // The bare read below starts from this time and so covers the shift's payments.
  const [cashier] = await terminal.rows<{ opened: string }>('cashiercontrol')
  for (let sample = 0; sample < SAMPLES; sample += 1) {
    await terminal.action('CASHIER_MOVEMENT')
    await terminal.click('Saída')
    // Enter acts on the focused button, so the key must wait until the focus is there.
    await terminal.page.waitForSelector('.operation .btn:focus')
    await terminal.evaluate(startBalanceClock)
    await terminal.press('Enter')
    times.push(await terminal.evaluate(() => (window as unknown as TimedWindow).balanceTime))
    await terminal.press('Escape')
    await terminal.reachStatus('STATUS_WAITING_PRODUCT')
    // Taken in the same round as the timed bleed, so both medians come from the same state of the
    // machine. It is shown for comparison only; the goal is a fixed 100 ms.
    bare.push(await terminal.evaluate(readSince, ['documentpayment'], Date.parse(cashier.opened)))
  }
  return {
    name: `saldo de todas as formas, ${OF_TODAY} vendas no turno (mediana)`,
    measured: inMs(median(times)),
    limit: `${inMs(median(bare))} ler os pagamentos`,
    goal: '< 100 ms',
    isMet: median(times) < 100,
  }
}

/** Answers the time from the last Enter to the change. */
async function sell(terminal: Terminal, product: number): Promise<number> {
  await scanLine(terminal, 1, product)
  const time = await payInCash(terminal)
  await terminal.click('Confirmar')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  return time
}

async function measureChange(terminal: Terminal): Promise<Figure> {
  const times: number[] = []
  const frames: number[] = []
  for (let sale = 1; sale <= SAMPLES; sale += 1) {
    // Products 2 to 10, one for each sale, since the sale before the filling used product 1.
    times.push(await sell(terminal, sale + 1))
    frames.push(await timeToPaint(terminal, () => terminal.press('Shift'), 'frame'))
  }
  return {
    name: 'último pagamento até o troco, com limite de sangria (mediana)',
    measured: inMs(median(times)),
    limit: `${inMs(median(frames))} um quadro`,
    goal: '< 150 ms',
    isMet: median(times) < 150,
  }
}

async function measureReport(terminal: Terminal): Promise<Figure> {
  await terminal.click('Voltar ao menu')
  await terminal.see(/deseja retornar ao menu/i)
  await terminal.press('Enter')
  await terminal.click('Relatórios')
  await terminal.see('Data inicial')
  const monthAgo = Date.now() - 31 * DAY_MS
  // Field 0 gets the start and field 1 the end. The first ten characters of the ISO string are the
  // form that a date input takes, and they name the day in UTC.
  for (const [index, time] of [monthAgo, Date.now()].entries()) {
    await terminal.evaluate(setDate, index, new Date(time).toISOString().slice(0, 10))
  }
  const times: number[] = []
  const bare: number[] = []
  for (let sample = 0; sample < REPORTS; sample += 1) {
    bare.push(await terminal.evaluate(readSince, ['document', 'documentproduct', 'documentpayment'], monthAgo))
    times.push(await terminal.evaluate(timeReport))
  }
  // Guards against a quick report that lacks the data: 20,000 stored sales and the ten made here
  // come to 20.010.
  await terminal.see(/Qtde de vendas: +20\.0\d\d/)
  const ratio = median(times) / median(bare)
  return {
    name: `resumo de um mês, ${DOCUMENTS} vendas, sob o véu (mediana)`,
    measured: `${inMs(median(times))}; ${inTimes(ratio)}`,
    limit: `${inMs(median(bare))} ler as linhas`,
    goal: '< 2 ×',
    isMet: ratio < 2,
  }
}

/** Runs in the page, like those below. The first batch belongs to the open cashier, each other to one day before. */
async function storeSales(first: number, count: number): Promise<void> {
  const opening = indexedDB.open('quenvar')
  const database = await new Promise<IDBDatabase>(resolve => {
    opening.onsuccess = () => resolve(opening.result)
  })
  const writing = database.transaction(
    ['document', 'documentproduct', 'documentpayment', 'cashiercontrol'],
    'readwrite',
  )
  const SHIFT_MS = 10 * 3_600_000
  // Each batch opens a whole number of days earlier at the same hour: first 3000 with count 1000
  // gives three days and ten hours ago. The last batch lies 19 days back, well inside the report's
  // 31.
  const opened = Date.now() - SHIFT_MS - (first / count) * 86_400_000
  const cashiers = writing.objectStore('cashiercontrol').getAll()
  cashiers.onsuccess = () => {
    // Written from within the request's callback, where the transaction is still active. The other
    // fields of the record are kept.
    if (first === 0) writing.objectStore('cashiercontrol').put({ ...cashiers.result[0], opened: new Date(opened) })
  }
  const methods = ['dinheiro', 'debito', 'credito', 'pix', 'convenio']
  for (let number = first; number < first + count; number += 1) {
    // Spread evenly over the shift, 36 seconds apart for a batch of 1000. The lines and the
    // payment below reuse this row, so they share the document's id and time.
    const row = { iddocument: crypto.randomUUID(), created: new Date(opened + ((number - first) / count) * SHIFT_MS) }
    // 280 UUIDs of 36 characters make 10,080, different for each sale.
    const sale_xml = Array.from({ length: 280 }, () => crypto.randomUUID()).join('')
    const totals = { total_gross: 30, total_document: 30, total_quantity: 3 }
    const sent = {
      synchronization: 2,
      synchronization_fiscal_pending: 2,
      contingency: 0,
      document_number: 100_000 + number,
    }
    writing
      .objectStore('document')
      .add({ ...row, ...totals, ...sent, operation: 'sale', status: 'active', iduser: 'sup', sale_xml })
    // Three lines of 10 add up to the document's 30 and its quantity of 3, and the payment below
    // is for the same 30.
    for (const sequential of [1, 2, 3]) {
      const line = {
        iddocumentproduct: crypto.randomUUID(),
        sequential,
        product_name: 'ARROZ 5KG',
        quantity: 1,
        total_item: 10,
      }
      writing.objectStore('documentproduct').add({ ...row, ...line })
    }
    // The five methods take turns, so a batch of 1000 has 200 payments of each.
    const method = methods[number % methods.length]
    const payment = {
      iddocumentpayment: crypto.randomUUID(),
      idpaymentmethod: method,
      paymentmethod_name: method,
      total_payment: 30,
    }
    writing.objectStore('documentpayment').add({ ...row, ...payment })
  }
  await new Promise((resolve, reject) => {
    writing.oncomplete = resolve
    writing.onabort = () => reject(writing.error)
  })
  database.close()
}

async function readSince(tables: string[], since: number): Promise<number> {
  const opening = indexedDB.open('quenvar')
  const database = await new Promise<IDBDatabase>(resolve => {
    opening.onsuccess = () => resolve(opening.result)
  })
  // Started after the database is open, so that only the reading counts.
  const start = performance.now()
  for (const table of tables) {
    const created = database.transaction(table).objectStore(table).index('created')
    // The bound itself is included. All rows from then on are loaded in one request, without any
    // summing, as the least work that a balance or report has to do.
    const reading = created.getAll(IDBKeyRange.lowerBound(new Date(since)))
    await new Promise(resolve => {
      reading.onsuccess = () => resolve(reading.result)
    })
  }
  database.close()
  return performance.now() - start
}

function startBalanceClock(): void {
  const page = window as unknown as TimedWindow
  page.balanceTime = new Promise(resolve => {
    const watch = ({ timeStamp }: KeyboardEvent) => {
      const timer = setInterval(() => {
        // Any balance ends the clock, so none may be left from an earlier bleed when the Enter
        // comes.
        if (!page.getState().HelperCashierMovement.balanceByPaymentMethod) return
        clearInterval(timer)
        resolve(performance.now() - timeStamp)
      })
    }
    window.addEventListener('keydown', watch, { capture: true, once: true })
  })
}

function setDate(index: number, date: string): void {
  const field = document.querySelectorAll('.ReportForm input[type=date]')[index]
  // React notices only a value that is set past its own setter.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, date)
  // It has to bubble, since React listens at the root and not on the field.
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** The veil is up exactly while the report is made. */
async function timeReport(): Promise<number> {
  const isVeiled = () => (window as unknown as TimedWindow).getState().HelperLoading.show
  const start = performance.now()
  document.querySelector<HTMLElement>('.ReportForm .btn')?.click()
  // click() runs its handlers before it returns, so the veil must be up by now. Otherwise the loop
  // below would end at once and report a time near zero.
  if (!isVeiled()) throw new Error('O relatório começou sem o véu.')
  while (isVeiled()) await new Promise(resolve => setTimeout(resolve, 5))
  return performance.now() - start
}
