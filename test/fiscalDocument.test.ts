/** A sale's way to the tax office and to paper while the Portal is slow, and after it is back. */

import dayjs from 'dayjs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DocumentRecord } from '@/type/database'
import { openTerminal, type Terminal } from './terminal'

const COFFEE = '7898000000013'
/**
 * The digits carry 777, the cheese's `plu` code, then 00400 for the grams, and close with the
 * check digit 1.
 */
const CHEESE_400_G = '2000777004001'

let terminal: Terminal

// Number 7 comes back on the coupon as 'Caixa: 007', and the two codes tie the scans to their
// products.
beforeAll(async () => {
  terminal = await openTerminal({
    saleModel: 'SALEMODEL_TRADITIONAL',
    number: 7,
    records: {
      product: [
        { reference: 'cafe', name: 'Café Torrado 500g', price: 12.5, unit: 'UN' },
        { reference: 'queijo', name: 'Queijo Minas', price: 39.9, unit: 'KG', weight_balance: 1, fractional_sale: 1 },
      ],
      productcode: [
        { reference: 'cafe-ean', idproduct: 'cafe', codetype: 'ean13', code: COFFEE },
        { reference: 'queijo-plu', idproduct: 'queijo', codetype: 'plu', code: '777' },
      ],
    },
  })
}, 180_000)
afterAll(() => terminal?.close())

/** Two coffees and a piece of cheese, R$ 40,96, paid with a note of 50. */
async function sell(): Promise<void> {
  // The quantity goes before the scan: 2, the multiply key, then the coffee. That makes 2 x 12,50
  // = 25,00, and 0,400 kg x 39,90 = 15,96 brings it to 40,96, so a note of 50 leaves 9,04.
  await terminal.type('2')
  await terminal.press('NumpadMultiply')
  await terminal.scan(COFFEE)
  await terminal.reachLines(1)
  await terminal.scan(CHEESE_400_G)
  await terminal.reachLines(2)
  await terminal.action('FINISH_SALE')
  await terminal.see('DINHEIRO')
  await terminal.press('Enter')
  await terminal.see('INFORME O VALOR')
  await terminal.type('5000')
  await terminal.press('Enter')
}

/** The NFC-e key of this month for series 1 and R$ 40,96. */
function getKey(number: string): string {
  const now = new Date()
  const month = `${now.getFullYear() % 100}${String(now.getMonth() + 1).padStart(2, '0')}`
  // Forty-three digits, among them the model 65, the series 001, the number filled up to nine
  // places and, at the end, the total in cents as 4096.
  const digits = `35${month}1122233300018165001${number.padStart(9, '0')}100004096`
  // Weights run from the last digit backwards, 2 to 9 and then from 2 again; that is what the `%
  // 8` does.
  const sum = [...digits].reverse().reduce((total, digit, index) => total + Number(digit) * (2 + (index % 8)), 0)
  // A remainder of 4 gives 7. Remainders 0 and 1 would give 11 and 10, which do not fit in one
  // digit, so both become 0.
  return digits + (sum % 11 < 2 ? 0 : 11 - (sum % 11))
}

test('a Portal that answers too late does not hold up the customer, and keeps number and key', async () => {
  const key = getKey('1')
  terminal.printer.clear()
  // The answer is held back for longer than the 11,5 seconds allowed below, so the change can only
  // be shown in time if the terminal stops waiting.
  await terminal.portal.script({ path: '/fiscal/transmit', delayMs: 12_000 })
  await sell()
  const paid = performance.now()
  await terminal.see(/Troco\nR\$ 9,04\nConfirmar/)
  expect(performance.now() - paid).toBeLessThan(11_500)

  const [call] = await terminal.portal.calls('/fiscal/transmit')
  // The number and key are already in the request, along with the next number to use. A late
  // answer therefore has no part in choosing them.
  expect(call?.fields).toMatchObject({
    document: { model: '65', document_number: '1', document_series: '1', sale_key: key },
    legacy: { nextDocumentNumber65: '2' },
  })
  const [document] = await terminal.rows<DocumentRecord>('document')
  expect(document).toMatchObject({
    document_number: 1,
    sale_key: key,
    contingency: 1,
    fiscal_reason: 'uncertain_timeout',
    fiscal_error: 'terminal_timeout',
    transmission_timing: expect.stringContaining('"result":"timeout"'),
  })

  const jobs = await terminal.printer.jobs(2)
  expect(jobs.map(({ bytes }) => bytes.toString('hex'))).toContain('1b70003232') // the drawer opens
  // The drawer's pulse is a job of its own; the coupon is recognised by having more than five
  // lines.
  const coupon = jobs.find(({ lines }) => lines.length > 5)
  const bytes = coupon?.bytes.toString('hex') ?? ''
  // The control bytes are compared at the start and the end only, since the text between them
  // changes with the date and the key.
  expect(bytes).toMatch(/^1b001b20001b4d001d21001b74031b520c1d42001b47001b61001b3302/)
  expect(bytes).toMatch(/1b33180a0a0a1b33021b33180a0a1b3302$/)
  const lines = (coupon?.lines ?? []).map(line => line.trim())
  const time = dayjs(document?.created).format('[Data: ]DD/MM/YYYY[  Hora: ]HH:mm:ss')
  // The check looks for these lines after the title, whatever their order. Without the title
  // `indexOf` gives -1, the slice keeps just the last line, and the check fails.
  expect(lines.slice(lines.indexOf('NOTA FISCAL DE CONSUMIDOR ELETRONICA'))).toEqual(
    expect.arrayContaining([
      `Num: 000001  ${time}`,
      'Caixa: 007  Operador: Ana Souza',
      '001 Cafe Torrado        2 UN X 12,50       25,00',
      '002 Queijo Minas    0,400 KG X 39,90       15,96',
      'Dinheiro                                   50,00',
      'Troco                                       9,04',
      'Trib Aprox R$5,51 Fed, R$7,37 Est; Fonte: IBPT',
      key,
      'EMITIDO EM CONTINGENCIA',
    ]),
  )
  expect(coupon?.qrcodes).toEqual([`https://www.homologacao.nfce.fazenda.sp.gov.br/qrcode?p=${key}|3|2`])
})

// Continues from the sale above, whose change is still on the screen; the first Enter closes it.
test('the Portal is back: the sale arrives with the key it was given, and the next one takes the next number', async () => {
  await terminal.press('Enter')
  await terminal.reachStatus('STATUS_WAITING_PRODUCT')
  await sell()
  await terminal.see(/Troco\nR\$ 9,04\nConfirmar/)
  await terminal.press('Enter')
  await terminal.synchronize()
  const uploaded = await terminal.portal.records('document')
  // The first sale arrives still marked as contingency and under its old key. The second takes
  // number 2 and needs no contingency.
  expect(uploaded.map(row => [Number(row.document_number), row.sale_key, Number(row.contingency)])).toEqual([
    [1, getKey('1'), 1],
    [2, getKey('2'), 0],
  ])
})

// Comes last because it shuts the printer for good, and it needs a sale from above to reprint.
test('a printer that is off is tried five times, and the back office hears of each', async () => {
  await terminal.printer.close()
  await terminal.action('REPRINT_SALE')
  await terminal.see('cliente não informado')
  await terminal.press('Enter')
  await terminal.see('Não foi possível imprimir o documento.')
  // The reports travel behind the message.
  const readEndings = async () => {
    const reports = (await terminal.portal.calls('/logerror')).map(({ fields }) => fields)
    return reports
      .filter(({ errortype, technicallevel }) => errortype === 'terminal-printer' && technicallevel === 'low')
      .map(({ errortext }) => String(errortext).match(/, (vai tentar de novo|sem nova tentativa):/)?.[1])
  }
  // Five attempts: four say they will try again, the fifth that it will not. The sixth report has
  // neither wording, so its match is undefined.
  await expect.poll(readEndings).toEqual([...Array(4).fill('vai tentar de novo'), 'sem nova tentativa', undefined])
})
