// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { concatPrintContent } from '@/device/print/PrintBuilder'
import { generateQrCodeImage } from '@/helper/Function/generateQrCodeImage'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { DocumentPaymentRecord, DocumentRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import { decodePrintout } from '../../../../standins/printer/decodePrintout'
import { stubShell } from '../../../../standins/shell/stubShell'
import { buildDocumentPrintout, printDocument } from './printDocument'

/**
 * A key of 44 digits, the length to which the printouts cut it.
 */
const KEY = '35261211222333000181650010000000011000040969'
/**
 * The figures agree with the records below: 2 x 12,50 + 0,4 x 39,90 = 25,00 + 15,96 = 40,96.
 * Months count from 0, so 11 is December. The tests spread over this object and leave it
 * unchanged.
 */
const SALE = {
  iddocument: 'S',
  created: new Date(2026, 11, 26, 14, 30, 15),
  status: 'active',
  operation: 'sale',
  model: '65',
  document_number: 1,
  document_series: 1,
  terminal_number: 7,
  iduser: 'ana',
  sale_key: KEY,
  contingency: 1,
  total_gross: 40.96,
  total_document: 40.96,
  total_quantity: 3,
  total_discount: 0,
} as DocumentRecord
/**
 * The payment matches the sale: 50 received less 40,96 leaves 9,04 of change. Changing a price or
 * a quantity here means changing the totals in SALE and the expected lines as well.
 */
const RECORDS = {
  document: [SALE],
  user: [{ iduser: 'ana', name: 'Ana Souza' }],
  documentproduct: [
    {
      iddocumentproduct: '1',
      iddocument: 'S',
      sequential: 1,
      product_name: 'Café Torrado 500g',
      unit: 'UN',
      quantity: 2,
      price: 12.5,
    },
    {
      iddocumentproduct: '2',
      iddocument: 'S',
      sequential: 2,
      product_name: 'Queijo Minas',
      unit: 'KG',
      quantity: 0.4,
      price: 39.9,
    },
  ],
  documentpayment: [
    {
      iddocumentpayment: '1',
      iddocument: 'S',
      created: new Date(),
      idpaymentmethod: 'cash',
      paymentmethod_name: 'Dinheiro',
      total_received: 50,
      total_change: 9.04,
    },
  ],
}
/**
 * On 40,96 these rates give 5,509 and 7,3728, printed as 5,51 and 7,37.
 */
const FISCAL = { federalAverageTax: 13.45, stateAverageTax: 18, fiscalEnvironment: 2 }

/**
 * What a test changes from the standard sale; whatever is left out stays as in SALE, RECORDS and
 * the defaults of openDocument.
 */
interface Printing {
  document?: Partial<DocumentRecord>
  payment?: Partial<DocumentPaymentRecord>
  /** The coupon with the goods of the same sale. */
  companion?: Partial<DocumentRecord>
  settings?: SettingsPatch
  /** "email" or "screen" instead of the printer. */
  model?: string
}

/**
 * Overrides are spread last, so they win over the defaults field by field. With the address "gpos"
 * the printout holds readable marks such as ":qrcode:", which several tests search for. The
 * companion takes its own id "G" and otherwise copies SALE, so a test needs to state only what
 * differs.
 */
async function openDocument({ document, payment, companion, settings }: Printing) {
  return openTestSale({
    settings: {
      ...settings,
      fiscal: { ...FISCAL, ...settings?.fiscal },
      printer: { model: 'escpos', address: 'gpos', columns: 48, ...settings?.printer },
    },
    records: {
      ...RECORDS,
      document: [{ ...SALE, ...document }, ...(companion ? [{ ...SALE, iddocument: 'G', ...companion }] : [])],
      documentpayment: [{ ...RECORDS.documentpayment[0], ...payment }],
    },
  })
}

/**
 * Builds the printout of document "S" without sending it to a printer, and joins its pieces into
 * one string. If no printout comes back, the test sees an empty string.
 */
async function print(printing: Printing = {}) {
  const { getState } = await openDocument(printing)
  return concatPrintContent((await buildDocumentPrintout(getState(), 'S', printing.model)) ?? '')
}

/** The lines between the store's header and the QR code, blanks at the ends aside. */
const readBody = (printout: string) =>
  printout
    .slice(printout.indexOf('NOTA FISCAL'), printout.indexOf(':qrcode:'))
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean)

test('the customer holds a coupon that adds up', async () => {
  const printout = await print()
  // The whole body is compared, so an added, missing or moved line fails the test. The expected
  // text is without accents, as the printout holds it. At 48 columns the first name loses its
  // "500g" to make room for the figures.
  expect(readBody(printout)).toEqual([
    'NOTA FISCAL DE CONSUMIDOR ELETRONICA',
    'Num: 000001  Data: 26/12/2026  Hora: 14:30:15',
    'Caixa: 007  Operador: Ana Souza',
    '-'.repeat(48),
    'CPF/CNPJ do consumidor: nao informado',
    '-'.repeat(48),
    '#   Descricao           Qtde X Preco       Total',
    '-'.repeat(48),
    '001 Cafe Torrado        2 UN X 12,50       25,00',
    '002 Queijo Minas    0,400 KG X 39,90       15,96',
    'TOTAL                                      40,96',
    'Qtde de itens                                  3',
    'Dinheiro                                   50,00',
    'Troco                                       9,04',
    '-'.repeat(48),
    'OBSERVACOES DO CONTRIBUINTE',
    'Trib Aprox R$5,51 Fed, R$7,37 Est; Fonte: IBPT',
    '-'.repeat(48),
    KEY,
    'EMITIDO EM CONTINGENCIA',
    'Dados fiscais sujeitos a alteracao',
  ])
  // The sale has neither a stored QR code nor an XML, so this content was built from the settings
  // and the key.
  expect(printout).toContain(`:qrcode:https://www.homologacao.nfce.fazenda.sp.gov.br/qrcode?p=${KEY}|3|2`)
})

test('narrow paper keeps the name and the figures of every item, and breaks no word', async () => {
  const printout = await print({ settings: { printer: { columns: 32 } } })
  // With 32 columns the name gets its own full line, "500g" included, and the figures stand
  // right-aligned below it.
  expect(printout).toContain('\n001 Cafe Torrado 500g           \n         2 UN X 12,50      25,00\n')
  // The title has 36 characters, too many for 32 columns, so it has to break before "ELETRONICA"
  // and not inside a word.
  expect(readBody(printout)).toEqual(
    expect.arrayContaining(['NOTA FISCAL DE CONSUMIDOR', 'ELETRONICA', 'Trib Aprox R$5,51 Fed, R$7,37']),
  )
})

/**
 * Has no cancellation key and no protocol; the tests add these one at a time to reach each form of
 * the notice. The cancellation is at 15:00, half an hour after the sale, so the two times can be
 * told apart on paper.
 */
const CANCELLED = { status: 'cancelled', cancelled: new Date(2026, 11, 26, 15) } as const

test('a sale cancelled before it was transmitted says that no coupon exists', async () => {
  // SALE has a key of its own, but with no protocol and no cancellation key it counts as never
  // transmitted.
  const printout = await print({ document: CANCELLED })
  expect(printout).toContain('Venda cancelada antes da transmissao a Sefaz.')
  expect(printout).not.toContain(':barcode:')
})

test('a coupon that the back office cancelled had been authorized, and nothing on paper denies that', async () => {
  // The protocol alone makes the difference to the test before: it leads to heading and time,
  // without the sentence that no invoice was issued.
  const printout = await print({ document: { ...CANCELLED, sale_protocol: '135260000000001' } })
  expect(printout).toContain('26/12/2026 15:00:00')
  expect(printout).not.toContain('Nenhuma nota fiscal')
})

test('a cancellation carries its key as two barcodes, which can hold digits only', async () => {
  // The default address "gpos" prints the key as text only, so another address is needed to get
  // barcodes at all.
  const settings: SettingsPatch = { printer: { address: 'com1' } }
  const cancel = (cancellation_key: string) => print({ document: { ...CANCELLED, cancellation_key }, settings })
  // latin1 turns each character into one byte, which gives the decoder the commands as the printer
  // would receive them.
  const readBarcodes = (printout: string) => decodePrintout(Buffer.from(printout, 'latin1')).barcodes
  expect(readBarcodes(await cancel(KEY))).toEqual([KEY.slice(0, 22), KEY.slice(22)])
  // Also 44 characters long, so only the letters can be the reason for the missing barcodes. The
  // key must then still be readable as text.
  const withLetters = '35260312ABC34501DE35650070000001239000012343'
  const printout = await cancel(withLetters)
  expect(readBarcodes(printout)).toEqual([])
  expect(printout).toContain(withLetters)
})

/**
 * Each entry is one test: a change to the standard sale, texts that must appear and texts that
 * must not. The figures can be checked by hand. Discounts: the promotion of 5 includes the 2 of
 * VIP, so 47,96 - 2 - 3 - 2 = 40,96. Services: 9,04 plus the goods of the companion, 40,96, make
 * 50,00. Account: a limit of 100 with 40 left is a debt of 60,00. The repeated blanks fix the
 * width between label and amount at 48 columns.
 */
const LAYOUTS: (Printing & { name: string; shows: string[]; hides?: string[] })[] = [
  {
    name: 'a budget shows neither number nor payments where the store hides them',
    document: { operation: 'budget', model: null, sale_key: null },
    settings: { budget: { printBudgetNumber: false, printPayments: false } },
    shows: ['ORCAMENTO - SEM VALOR FISCAL', 'Data: 26/12/2026   Hora: 14:30:15'],
    hides: ['Num:', 'Dinheiro', 'CONTRIBUINTE'],
  },
  {
    name: 'an NF-e tells no taxes of a consumer',
    document: { model: '55' },
    shows: ['NOTA FISCAL ELETRONICA', 'OBSERVACOES DO CONTRIBUINTE', KEY],
    hides: ['Trib Aprox'],
  },
  {
    name: 'money given back is signed for',
    document: { operation: 'sale-return', return_type: 'cash', customer_name: 'José' },
    shows: ['Num: 00000001', 'VALOR DEVOLVIDO EM DINHEIRO', 'Recebido por: Jose', 'CPF/CNPJ: nao informado'],
    hides: ['VALE-TROCA'],
  },
  {
    name: 'discounts of different kinds stand apart and add up',
    document: { total_gross: 47.96, total_discount: 2, total_promotion: 5, total_vip_discount: 2 },
    shows: [
      `Subtotal${' '.repeat(35)}47,96`,
      `Promocoes${' '.repeat(35)}3,00`,
      `Desconto VIP${' '.repeat(32)}2,00`,
      'VOCE ECONOMIZOU: R$ 2,00',
    ],
  },
  {
    name: 'a receipt for services tells what the whole sale cost',
    document: { operation: 'service', document_group: 'g', model: null, sale_key: null, total_document: 9.04 },
    companion: { document_group: 'g', document_number: 57 },
    shows: [
      'COMPROVANTE DE SERVICOS',
      `Produtos (NFC-e 000057)${' '.repeat(20)}40,96`,
      `TOTAL PAGO${' '.repeat(33)}50,00`,
      'o documento fiscal.',
    ],
    hides: ['CONTRIBUINTE'],
  },
  {
    name: 'without fiscal documents nothing calls itself an invoice',
    document: { operation: 'service', document_group: 'g', model: null, sale_key: null, total_document: 9.04 },
    companion: { document_group: 'g', document_number: '00700001', model: null, sale_key: null },
    shows: [`Produtos (Venda 00700001)${' '.repeat(18)}40,96`],
    hides: ['NFC-e'],
  },
  {
    name: 'a purchase on account is signed for too',
    payment: { paymentmethod_type: 'covenant', customer_name: 'Maria', covenant_limit: 100, covenant_balance: 40 },
    settings: { covenant: { printBalanceOnSale: true } },
    shows: ['PAGAMENTO EM CONVENIO', 'Nome: Maria', 'Saldo devedor total: 60,00', 'ASSINATURA DO CLIENTE'],
  },
  {
    name: 'a purchase on account tells no credit that nobody has asked for',
    payment: { paymentmethod_type: 'covenant', covenant_limit: null, covenant_balance: null },
    settings: { covenant: { printBalanceOnSale: true } },
    shows: ['PAGAMENTO EM CONVENIO'],
    hides: ['Crédito disponível', 'Saldo devedor'],
  },
]
// Whatever is not name, shows or hides goes to print unchanged, so an entry can use all fields of
// Printing.
for (const { name, shows, hides = [], ...printing } of LAYOUTS) {
  test(name, async () => {
    const printout = await print(printing)
    // Comparing the filtered list with an empty one makes a failure name the texts concerned,
    // instead of just reporting false.
    expect(shows.filter(text => !printout.includes(text))).toEqual([])
    expect(hides.filter(text => printout.includes(text))).toEqual([])
  })
}

// The settings invite trouble on purpose: a guillotine and a covenant payment would bring in a cut
// command, and the club's QR code could take the place of the fiscal one.
test('a coupon by e-mail has no command of the printer in it, and the image of the fiscal code', async () => {
  const qrcode = 'https://www.nfce.fazenda.sp.gov.br/qrcode?p=1'
  const printout = await print({
    model: 'email',
    document: { sale_qrcode: qrcode, mercafacilprinterlines: '[{"type":"qrcode","value":"clube"}]' },
    payment: { paymentmethod_type: 'covenant' },
    settings: { printer: { address: 'com1', guillotine: true } },
  })
  // Printer commands use control characters, those below the blank; the line feed is the only one
  // that text may contain.
  expect(Array.from(printout).filter(character => character < ' ' && character !== '\n')).toEqual([])
  // The club's code must not add a second image, since the message carries a single attachment.
  expect(printout.match(/<img src="cid:qrcode" width="150">/g)).toHaveLength(1)
  // The global has to hold the fiscal code. Had the club's code gone through renderQrCode, the
  // later of the two would have remained here.
  expect(globalThis.qrcodeEmailImage).toBe(await generateQrCodeImage(qrcode, true))
})

test('an NF-e is printed as its sheet; a return adds the coupon, and the sheet only once', async () => {
  const asked: string[] = []
  // Records the names of the print commands only; void makes the stub answer undefined to whatever
  // is asked.
  const request = async (name: string) => void (name.startsWith('print_') && asked.push(name))
  stubShell(request)
  // Prints the same document twice within one store, as the difference between a first and a
  // second printing is what is tested.
  const printTwice = async (document: Partial<DocumentRecord>) => {
    const settings: SettingsPatch = { fiscal: { printDanfe55: true }, printer: { active: true, address: '10.0.0.9' } }
    const { dispatch } = await openDocument({ document: { model: '55', sale_xml: '<infNFe/>', ...document }, settings })
    await dispatch(printDocument('S'))
    await dispatch(printDocument('S'))
    // splice returns the recorded names and empties the list, so the next call starts from
    // nothing.
    return asked.splice(0)
  }
  expect(await printTwice({})).toEqual(['print_page', 'print_page'])
  // The first printing of the return gives sheet and coupon, the second only the coupon. A plain
  // NF-e gives its sheet both times and no coupon.
  expect(await printTwice({ operation: 'sale-return' })).toEqual(['print_page', 'print_raw', 'print_raw'])
})

// The sheet is a full page, so what matters is which printer it is sent to. Of these three, only
// the inkjet has its own address passed on.
test.for([
  { printer: { model: 'escpos', connection: 'system', address: 'Termica80mm' }, sheetOn: '' },
  { printer: { model: 'inkjet', address: 'HP' }, sheetOn: 'HP' },
  { printer: { model: 'screen' }, sheetOn: '' },
] as const)('with the printer $printer.model the sheet of an NF-e goes to $sheetOn', async ({ printer, sheetOn }) => {
  const printers: string[] = []
  // Keeps the printer named in each page request and ignores the other commands.
  stubShell(
    async (name: string, data: { printer: string }) => void (name === 'print_page' && printers.push(data.printer)),
  )
  const { dispatch, getState } = await openDocument({
    document: { model: '55', sale_xml: '<infNFe/>' },
    settings: { fiscal: { printDanfe55: true }, printer: { active: true, ...printer } },
  })
  await dispatch(printDocument('S'))
  // Comparing the whole list also proves that exactly one page was sent.
  expect(printers).toEqual([sheetOn])
  // The coupon would contain "TOTAL", so no dialog with that word means that it was not shown on
  // the screen in addition to the sheet.
  expect(getState().HelperDialog.dialogs.some(({ text }) => text?.includes('TOTAL'))).toBe(false)
})
