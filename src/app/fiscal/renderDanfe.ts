import { dateLibrary } from '@/helper/Function/dates'
import { formatNumber } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { renderCode128 } from './renderCode128'

const STYLE = `
  @page { size: A4; margin: 8mm }
  body { font: 8pt sans-serif; color: #000; margin: 0 }
  h1 { font-size: 14pt; margin: 0 }
  h2 { font-size: 7pt; margin: 2mm 0 0; text-transform: uppercase }
  table { width: 100%; border-collapse: collapse; table-layout: fixed }
  table.items { table-layout: auto }
  thead { display: table-header-group }
  tr { break-inside: avoid }
  th, td { border: 1px solid #000; padding: .7mm 1mm; text-align: left; vertical-align: top; overflow-wrap: anywhere }
  small { display: block; font-size: 5.5pt; text-transform: uppercase }
  table + table { margin-top: -1px }
  .key { width: 45% }
  .key svg { display: block; width: calc(100% - 8mm); height: 11mm; margin: 1mm 4mm }
  .number { text-align: right }
  .test { text-align: center; font-size: 12pt; font-weight: bold }`

/** A cell of the form: what it is called, and what stands in it (as markup). */
type Cell = readonly [label: string, content: string]

const HOMOLOGATION = '2'

/** The sheet that accompanies the goods of an NF-e, drawn from its authorized XML. */
export function renderDanfe(xml: string, key: string): string {
  const invoice = new DOMParser().parseFromString(xml, 'text/xml')
  if (invoice.querySelector('parsererror') || !invoice.querySelector('infNFe')) {
    throw new Error('O XML da NF-e não pôde ser lido.')
  }
  const { text, money, date } = createReader(invoice)
  const isTest = text('ide tpAmb') === HOMOLOGATION
  return `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><title>DANFE</title><style>${STYLE}</style>
${isTest ? '<p class="test">SEM VALOR FISCAL – EMITIDA EM AMBIENTE DE HOMOLOGAÇÃO</p>' : ''}
<table><tr>
<td><b>${text('emit xNome')}</b><br>${renderAddress(text, 'enderEmit')}</td>
<td><h1>DANFE</h1>Documento Auxiliar da Nota Fiscal Eletrônica<br>
${text('ide tpNF') === '0' ? '0 – Entrada' : '1 – Saída'}<br><b>Nº ${text('ide nNF')} • Série ${text('ide serie')}</b></td>
<td class="key">${renderCode128(key)}<small>Chave de acesso</small>${escapeHtml(key.replace(/(.{4})/g, '$1 ').trim())}<br>
Consulta de autenticidade em www.nfe.fazenda.gov.br/portal</td>
</tr></table>
${renderRow([
  ['Natureza da operação', text('ide natOp')],
  ['Protocolo de autorização', `${text('infProt nProt')} ${date('infProt dhRecbto')}`],
])}
${renderRow([
  ['CNPJ', text('emit CNPJ')],
  ['Inscrição estadual', text('emit IE')],
  ['Inscrição estadual do subst. tributário', text('emit IEST')],
])}
<h2>Destinatário</h2>
${renderRow([
  ['Nome / razão social', text('dest xNome')],
  ['CNPJ / CPF', text('dest CNPJ') || text('dest CPF')],
  ['Inscrição estadual', text('dest IE')],
  ['Data da emissão', date('ide dhEmi')],
])}
${renderRow([['Endereço', renderAddress(text, 'enderDest')]])}
<h2>Cálculo do imposto</h2>
${renderRow([
  ['Base de cálculo do ICMS', money('ICMSTot vBC')],
  ['Valor do ICMS', money('ICMSTot vICMS')],
  ['Base de cálculo do ICMS ST', money('ICMSTot vBCST')],
  ['Valor do ICMS ST', money('ICMSTot vST')],
  ['Total dos produtos', money('ICMSTot vProd')],
])}
${renderRow([
  ['Frete', money('ICMSTot vFrete')],
  ['Seguro', money('ICMSTot vSeg')],
  ['Desconto', money('ICMSTot vDesc')],
  ['Outras despesas', money('ICMSTot vOutro')],
  ['Valor do IPI', money('ICMSTot vIPI')],
  ['Total da nota', `<b>${money('ICMSTot vNF')}</b>`],
])}
<h2>Produtos</h2>
${renderItems(invoice)}
<h2>Dados adicionais</h2>
${renderRow([['Informações complementares', text('infAdic infCpl')]])}</html>`
}

/** Reads the first element of a path, ready for markup; what is missing is empty. */
function createReader(parent: ParentNode) {
  const read = (path: string) => parent.querySelector(path)?.textContent?.trim() ?? ''
  return {
    text: (path: string) => escapeHtml(read(path)),
    money: (path: string) => formatNumber(read(path)),
    quantity: (path: string) => formatNumber(read(path), 4),
    date: (path: string) => (read(path) ? dateLibrary(read(path)).format('DD/MM/YYYY HH:mm:ss') : ''),
  }
}

function renderRow(cells: readonly Cell[]): string {
  const columns = cells.map(([label, content]) => `<td><small>${label}</small>${content || '&nbsp;'}</td>`)
  return `<table><tr>${columns.join('')}</tr></table>`
}

function renderAddress(text: (path: string) => string, place: string): string {
  if (!text(`${place} xLgr`)) return ''
  const part = (name: string) => text(`${place} ${name}`)
  return `${part('xLgr')}, ${part('nro')} ${part('xCpl')}<br>${part('xBairro')} – ${part('xMun')} / ${part('UF')} – CEP ${part('CEP')}`
}

function renderItems(invoice: Document): string {
  const titles = ['Código', 'Descrição', 'NCM', 'CST', 'CFOP', 'Un', 'Qtde', 'Unitário', 'Total', 'ICMS', '%']
  const rows = Array.from(invoice.querySelectorAll('det'), item => {
    const { text, money, quantity } = createReader(item)
    const taxKind = text('ICMS orig') + (text('ICMS CST') || text('ICMS CSOSN'))
    const words = [text('cProd'), text('xProd'), text('NCM'), taxKind, text('CFOP'), text('uCom')]
    const figures = [quantity('qCom'), money('vUnCom'), money('vProd'), money('ICMS vICMS'), money('ICMS pICMS')]
    const cells = [
      ...words.map(word => `<td>${word}</td>`),
      ...figures.map(figure => `<td class="number">${figure}</td>`),
    ]
    return `<tr>${cells.join('')}</tr>`
  })
  const head = titles.map(title => `<th>${title}</th>`).join('')
  return `<table class="items"><thead><tr>${head}</tr></thead>${rows.join('')}</table>`
}
