/*
 * Builds the rows of the items' table and estimates how tall each will be, so that rows can be
 * shared out among sheets before anything is laid out. Items and continued information give the
 * same kind of row, and both can go into one table. The heights rest on the letters per line and
 * millimetres per line set here, so they must change together with the styles of the table.
 */
import { escapeHtml, splitByLength } from '@/helper/Function/text'
import type { InvoiceReader } from './InvoiceReader'

/** A row of the items' table, and the millimetres that it takes at most. */
export interface ItemRow {
  markup: string
  height: number
}

/**
 * The cells of a row follow these two lists in order: six words, then eight figures. A new column
 * needs a title here and a cell at the same place in `listItemRows`.
 */
const WORD_TITLES = ['Código', 'Descrição do produto / serviço', 'NCM/SH', 'CST', 'CFOP', 'Un']
const FIGURE_TITLES = ['Qtde', 'Valor unit.', 'Valor total', 'BC ICMS', 'Valor ICMS', 'Valor IPI', '% ICMS', '% IPI']

const LINE_MM = 2.6
const PADDING_MM = 1.2
/** What a line of a cell holds at the worst: a name in capitals, beside columns of long figures. */
const DESCRIPTION_LETTERS = 30
const CODE_LETTERS = 14

/**
 * The padding counts once per row: one line takes 3.8 mm, three take 9.
 */
const measure = (lines: number) => lines * LINE_MM + PADDING_MM

export function listItemRows(invoice: InvoiceReader): ItemRow[] {
  return invoice.all('det').map(item => {
    const code = splitByLength(item.plain('cProd'), CODE_LETTERS) ?? []
    const description = [item.plain('xProd'), item.plain('infAdProd')].filter(Boolean)
    // The origin stands before the tax code: 0 and 00 give 000. An item without a CST shows its
    // CSOSN instead, so 0 and 102 give 0102.
    const taxKind = item.text('ICMS orig') + (item.text('ICMS CST') || item.text('ICMS CSOSN'))
    const amounts = ['vProd', 'ICMS vBC', 'ICMS vICMS', 'IPI vIPI', 'ICMS pICMS', 'IPI pIPI'].map(path =>
      item.money(path),
    )
    // The code is broken into the very pieces that are counted for the height. The description
    // wraps by itself, and only its number of lines is estimated.
    const cells = [
      `<td nowrap>${code.map(escapeHtml).join('<br>')}</td>`,
      `<td class="description">${description.map(escapeHtml).join('<br>')}</td>`,
      ...[item.text('NCM'), taxKind, item.text('CFOP'), item.text('uCom')].map(word => `<td nowrap>${word}</td>`),
      ...[item.exact('qCom', 4), item.exact('vUnCom', 2), ...amounts].map(
        figure => `<td nowrap align="right">${figure}</td>`,
      ),
    ]
    // Name and additional text are split separately, because a line break parts them in the cell.
    // The taller of code and description sets the height: two lines against four give 11.6 mm.
    const lines = description.flatMap(text => splitByLength(text, DESCRIPTION_LETTERS) ?? [])
    return { markup: `<tr>${cells.join('')}</tr>`, height: measure(Math.max(code.length, lines.length)) }
  })
}

/** Additional information that does not fit its box goes on below the items. */
export function listContinuationRows(lines: readonly string[]): ItemRow[] {
  // Without this the heading would stand alone when nothing is left over.
  if (lines.length === 0) return []
  const columns = WORD_TITLES.length + FIGURE_TITLES.length
  // Each text is measured as a single line, so the caller must pass lines that fit the full width
  // of the table.
  return ['<b>CONTINUAÇÃO DAS INFORMAÇÕES COMPLEMENTARES</b>', ...lines.map(escapeHtml)].map(line => ({
    markup: `<tr><td colspan="${columns}" class="continuation">${line}</td></tr>`,
    height: measure(1),
  }))
}

/**
 * Gives a complete table with its own titles, whichever rows it receives.
 */
export function renderItems(rows: readonly ItemRow[]): string {
  const titles = [...WORD_TITLES, ...FIGURE_TITLES].map(title => `<th>${title}</th>`).join('')
  return `<h2>Dados dos produtos / serviços</h2>
<table class="items"><thead><tr>${titles}</tr></thead>${rows.map(row => row.markup).join('')}</table>`
}
