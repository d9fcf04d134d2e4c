/*
 * Builds the markup for the top of a DANFE: the stub for the recipient's signature and the head
 * with issuer, number, access key and protocol. Both draw on the same reader, whose texts are
 * already escaped, and share one rendering of number and series. The head takes the sheet's
 * position as arguments, because it is rendered again for each sheet.
 */
import { renderCode128 } from '@/helper/Function/renderCode128'
import { escapeHtml } from '@/helper/Function/text'
import type { InvoiceReader } from './InvoiceReader'
import { renderFields } from './renderFields'

const HOMOLOGATION = '2'

function renderNumber(invoice: InvoiceReader): string {
  // Number 1234 becomes 000001234 and then 000.001.234; series 1 becomes 001. The padding must
  // come first, since the pattern matches only nine digits.
  const number = invoice
    .text('ide nNF')
    .padStart(9, '0')
    .replace(/^(\d{3})(\d{3})(\d{3})$/, '$1.$2.$3')
  return `<b>Nº ${number}<br>Série ${invoice.text('ide serie').padStart(3, '0')}</b>`
}

/** What the recipient signs and the carrier tears off. */
export function renderReceiptStub(invoice: InvoiceReader): string {
  // The number's cell spans both rows, so the second row holds only the two boxes to fill in by
  // hand.
  return `<div class="stub"><table>
<tr><td colspan="2" class="note">Recebemos de ${invoice.text('emit xNome')} os produtos e/ou serviços constantes da nota fiscal eletrônica indicada ao lado.
Emissão: ${invoice.date('ide dhEmi')}. Valor total: R$&nbsp;${invoice.money('ICMSTot vNF')}. Destinatário: ${invoice.text('dest xNome')}</td>
<td rowspan="2" width="18%" class="middle"><b>NF-e</b><br>${renderNumber(invoice)}</td></tr>
<tr><td width="22%"><small>Data de recebimento</small>&nbsp;</td><td><small>Identificação e assinatura do recebedor</small></td></tr>
</table></div>`
}

/** Issuer, number and key: they stand on every sheet. */
export function renderHead(invoice: InvoiceReader, key: string, sheet: number, sheets: number): string {
  // Answers an empty text for a missing element, which lets the phone below drop out together with
  // its dash and label.
  const issuer = (name: string) => invoice.text(`enderEmit ${name}`)
  const protocol = `${invoice.text('infProt nProt')} ${invoice.date('infProt dhRecbto', 'DD/MM/YYYY HH:mm:ss')}`
  // Compared as plain text, since this value decides about the warning and is not printed.
  const isTest = invoice.plain('ide tpAmb') === HOMOLOGATION
  // The key goes whole into the bar code and in groups of four into the readable line; the trim
  // removes the space after the last group. The widths in each row of fields add up to 100, as 54
  // and 46 do.
  return `<table class="head"><tr>
<td width="36%" class="middle"><b class="issuer">${invoice.text('emit xNome')}</b><br>${invoice.street('enderEmit')}<br>
${issuer('xBairro')} – CEP ${invoice.postalCode('enderEmit')}<br>${issuer('xMun')} – ${issuer('UF')}${issuer('fone') && ` – Fone ${issuer('fone')}`}</td>
<td width="18%" class="middle"><h1>DANFE</h1>Documento Auxiliar da Nota Fiscal Eletrônica
<div class="direction"><span>0 – Entrada<br>1 – Saída</span><b>${invoice.text('ide tpNF')}</b></div>
${renderNumber(invoice)}<br>Folha ${sheet}/${sheets}</td>
<td class="key">${renderCode128(key)}<div><small>Chave de acesso</small><b>${escapeHtml(key.replace(/(.{4})/g, '$1 ').trim())}</b></div>
<div>Consulta de autenticidade no portal nacional da NF-e www.nfe.fazenda.gov.br/portal ou no site da Sefaz Autorizadora</div></td>
</tr></table>
${renderFields(['Natureza da operação', invoice.text('ide natOp'), 54], ['Protocolo de autorização de uso', protocol, 46])}
${renderFields(
  ['Inscrição estadual', invoice.text('emit IE'), 33],
  ['Inscrição estadual do subst. tributário', invoice.text('emit IEST'), 34],
  ['CNPJ / CPF', invoice.taxId('emit'), 33],
)}
${isTest ? '<p class="test">SEM VALOR FISCAL – EMITIDA EM AMBIENTE DE HOMOLOGAÇÃO</p>' : ''}`
}
