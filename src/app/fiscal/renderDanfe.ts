/*
 * Turns the XML of an invoice into one HTML page with a `section` for each printed sheet. The XML
 * is parsed into a reader, from which items and surplus information become rows of known height.
 * These rows are dealt out to sheets before anything is drawn, because each head states the total
 * number of sheets. The first sheet also carries the stub, the recipient, taxes, carrier and
 * additional data, so it has far less room for items than the later ones.
 */
import { renderHead, renderReceiptStub } from '@/fiscal/danfeForm/head'
import { InvoiceReader } from '@/fiscal/danfeForm/InvoiceReader'
import { type ItemRow, listContinuationRows, listItemRows, renderItems } from '@/fiscal/danfeForm/items'
import { renderFields } from '@/fiscal/danfeForm/renderFields'
import {
  INSTALMENTS_PER_ROW,
  renderCarrier,
  renderInstalments,
  renderRecipient,
  renderTaxes,
} from '@/fiscal/danfeForm/sections'
import { DANFE_STYLE } from '@/fiscal/danfeForm/style'
import { escapeHtml, splitByLength } from '@/helper/Function/text'

/** The millimetres that are left for items, with some to spare for long names in the boxes. */
const FIRST_SHEET_MM = 90
const LATER_SHEET_MM = 205
const INSTALMENT_ROW_MM = 2.8
const INSTALMENTS_TITLE_MM = 6

/**
 * At 6.5pt and a line height of 1.15, eight lines take about 21 mm of the 27 mm that the style
 * gives this box.
 */
const INFORMATION_LINES = 8
const INFORMATION_LETTERS = 80

/** The official form that accompanies the goods of an NF-e, drawn from its authorized XML: for paper and for e-mail. */
export function renderDanfe(xml: string, key: string): string {
  const invoice = readInvoice(xml)
  const information = [invoice.plain('infAdFisco'), invoice.plain('infCpl')].flatMap(
    text => splitByLength(text, INFORMATION_LETTERS) ?? [],
  )
  // Information beyond the box goes after the last item, as rows that are split over sheets like
  // the others.
  const rows = [...listItemRows(invoice), ...listContinuationRows(information.slice(INFORMATION_LINES))]
  const instalmentRows = Math.ceil(invoice.all('cobr dup').length / INSTALMENTS_PER_ROW)
  // Stays 0 without instalments, so that not even the title is counted. Five of them make 2 rows
  // and 6 + 5.6 = 11.6 mm, which leaves 78.4 mm for items.
  const instalmentsHeight = instalmentRows && INSTALMENTS_TITLE_MM + instalmentRows * INSTALMENT_ROW_MM
  const [firstRows, ...laterRows] = splitIntoSheets(rows, FIRST_SHEET_MM - instalmentsHeight)
  const head = (sheet: number) => renderHead(invoice, key, sheet, laterRows.length + 1)

  const firstSheet = [
    renderReceiptStub(invoice),
    head(1),
    renderRecipient(invoice),
    renderInstalments(invoice),
    renderTaxes(invoice),
    renderCarrier(invoice),
    renderItems(firstRows),
    renderAdditionalData(information.slice(0, INFORMATION_LINES)),
  ].join('')
  const sheets = [firstSheet, ...laterRows.map((items, index) => head(index + 2) + renderItems(items))]
  return `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><title>DANFE</title><style>${DANFE_STYLE}</style>
${sheets.map(sheet => `<section>${sheet}</section>`).join('')}</html>`
}

function readInvoice(xml: string): InvoiceReader {
  const invoice = new DOMParser().parseFromString(xml, 'text/xml')
  // `DOMParser` does not throw on malformed XML but returns a document with a `parsererror` in it.
  if (invoice.querySelector('parsererror') || !invoice.querySelector('infNFe')) {
    throw new Error('O XML da NF-e não pôde ser lido.')
  }
  return new InvoiceReader(invoice)
}

/** Split here and not by the browser, since the head of each sheet says which of how many it is. */
function splitIntoSheets(rows: readonly ItemRow[], firstRoom: number): ItemRow[][] {
  // Starts with one empty sheet, so an invoice without rows still gets its first sheet.
  const sheets: ItemRow[][] = [[]]
  let room = firstRoom
  for (const row of rows) {
    // A row higher than a whole sheet is still placed, alone on a new one, and the next row then
    // opens another.
    if (row.height > room) {
      sheets.push([])
      room = LATER_SHEET_MM
    }
    sheets[sheets.length - 1].push(row)
    room -= row.height
  }
  return sheets
}

function renderAdditionalData(lines: readonly string[]): string {
  // Each line is escaped before joining, since the `<br>` between them has to remain markup.
  const boxes = renderFields(
    ['Informações complementares', lines.map(escapeHtml).join('<br>'), 68],
    ['Reservado ao fisco', '', 32],
  )
  return `<div class="additional"><h2>Dados adicionais</h2>${boxes}</div>`
}
