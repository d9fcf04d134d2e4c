/** The sections of the first sheet, between the head and the items. */

import type { InvoiceReader } from './InvoiceReader'
import { type Field, renderFields } from './renderFields'

/**
 * Shared with `renderDanfe`, which divides the number of instalments by it to know how many
 * millimetres their rows take from the items. With 4, each instalment is 25% wide, and 5 of them
 * make 2 rows.
 */
export const INSTALMENTS_PER_ROW = 4

/**
 * Looked up by the code as text. A code that is not listed here, or none at all, leaves the box of
 * the freight empty.
 */
const FREIGHT_MODES: Record<string, string> = {
  0: '0 – Remetente (CIF)',
  1: '1 – Destinatário (FOB)',
  2: '2 – Terceiros',
  3: '3 – Próprio, remetente',
  4: '4 – Próprio, destinatário',
  9: '9 – Sem frete',
}

/**
 * The third value of a box is its width, and in each row of these sections the widths add up to
 * 100, here 64 + 20 + 16. Whoever widens one box has to narrow another in the same row.
 */
export function renderRecipient(invoice: InvoiceReader): string {
  return [
    '<h2>Destinatário / remetente</h2>',
    renderFields(
      ['Nome / razão social', invoice.text('dest xNome'), 64],
      ['CNPJ / CPF', invoice.taxId('dest'), 20],
      ['Data da emissão', invoice.date('ide dhEmi'), 16],
    ),
    renderFields(
      ['Endereço', invoice.street('enderDest'), 49],
      ['Bairro / distrito', invoice.text('enderDest xBairro'), 24],
      ['CEP', invoice.postalCode('enderDest'), 11],
      ['Data da saída / entrada', invoice.date('ide dhSaiEnt'), 16],
    ),
    renderFields(
      ['Município', invoice.text('enderDest xMun'), 43],
      ['UF', invoice.text('enderDest UF'), 6],
      ['Fone / fax', invoice.text('enderDest fone'), 15],
      ['Inscrição estadual', invoice.text('dest IE'), 20],
      ['Hora da saída / entrada', invoice.date('ide dhSaiEnt', 'HH:mm:ss'), 16],
    ),
  ].join('')
}

export function renderInstalments(invoice: InvoiceReader): string {
  const instalments = invoice
    .all('cobr dup')
    .map(
      part =>
        `<span style="width:${100 / INSTALMENTS_PER_ROW}%">${part.text('nDup')} – ${part.date('dVenc')} – R$ ${part.money('vDup')}</span>`,
    )
  // Without instalments the title goes too. `renderDanfe` counts on that, as it then takes no
  // height off the items.
  if (instalments.length === 0) return ''
  // Joined without a space on purpose: the spans are inline blocks of 25%, so a gap between them
  // would push the fourth to the next row, and there would be more rows than `renderDanfe` has
  // made room for.
  return `<h2>Fatura / duplicatas</h2><table><tr><td class="instalments">${instalments.join('')}</td></tr></table>`
}

export function renderTaxes(invoice: InvoiceReader): string {
  // Makes a box out of one of the totals under `ICMSTot`. The total of the invoice is written out
  // below instead, since it needs its `<b>` and the wider 20 that fills five boxes of 16 up to
  // 100.
  const total = (label: string, name: string, width: number): Field => [
    label,
    invoice.money(`ICMSTot ${name}`),
    width,
    'amount',
  ]
  return [
    '<h2>Cálculo do imposto</h2>',
    renderFields(
      total('Base de cálculo do ICMS', 'vBC', 20),
      total('Valor do ICMS', 'vICMS', 20),
      total('Base de cálculo do ICMS ST', 'vBCST', 20),
      total('Valor do ICMS ST', 'vST', 20),
      total('Valor total dos produtos', 'vProd', 20),
    ),
    renderFields(
      total('Valor do frete', 'vFrete', 16),
      total('Valor do seguro', 'vSeg', 16),
      total('Desconto', 'vDesc', 16),
      total('Outras despesas', 'vOutro', 16),
      total('Valor do IPI', 'vIPI', 16),
      ['Valor total da nota', `<b>${invoice.money('ICMSTot vNF')}</b>`, 20, 'amount'],
    ),
  ].join('')
}

export function renderCarrier(invoice: InvoiceReader): string {
  // Formats a weight to 3 places only if the invoice states one, so that a missing weight stays an
  // empty box. A stated `0.000` is a text that is not empty, and is shown.
  const weight = (name: string) => invoice.plain(`vol ${name}`) && invoice.exact(`vol ${name}`, 3)
  return [
    '<h2>Transportador / volumes transportados</h2>',
    renderFields(
      ['Nome / razão social', invoice.text('transporta xNome'), 36],
      ['Frete por conta', FREIGHT_MODES[invoice.plain('transp modFrete')] ?? '', 18],
      ['Código ANTT', invoice.text('veicTransp RNTC'), 11],
      ['Placa', invoice.text('veicTransp placa'), 10],
      ['UF', invoice.text('veicTransp UF'), 5],
      ['CNPJ / CPF', invoice.taxId('transporta'), 20],
    ),
    renderFields(
      ['Endereço', invoice.text('transporta xEnder'), 47],
      ['Município', invoice.text('transporta xMun'), 28],
      ['UF', invoice.text('transporta UF'), 5],
      ['Inscrição estadual', invoice.text('transporta IE'), 20],
    ),
    renderFields(
      ['Quantidade', invoice.text('vol qVol'), 12, 'amount'],
      ['Espécie', invoice.text('vol esp'), 16],
      ['Marca', invoice.text('vol marca'), 16],
      ['Numeração', invoice.text('vol nVol'), 16],
      ['Peso bruto', weight('pesoB'), 20, 'amount'],
      ['Peso líquido', weight('pesoL'), 20, 'amount'],
    ),
  ].join('')
}
