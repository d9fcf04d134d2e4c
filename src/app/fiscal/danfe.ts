import { requestShell } from '@/core'
import { dateLibrary, escapeHtml, formatNumber, getLocalSettings, sendEmail } from '@/helper/Function'

const STYLE = `
  @page { size: A4; margin: 10mm }
  body { font: 9pt sans-serif; color: #000 }
  h1 { font-size: 14pt; margin: 0 }
  section { border: 1px solid #000; padding: 2mm; margin-bottom: 2mm }
  table { width: 100%; border-collapse: collapse }
  th, td { border: 1px solid #000; padding: 1mm; text-align: left }
  .number { text-align: right }
  .key { font: 10pt monospace; letter-spacing: .5px }`

/** The sheet that accompanies the goods of an NF-e, drawn from its authorized XML. */
export function renderDanfe(xml: string, key: string): string {
  const root = new DOMParser().parseFromString(xml, 'text/xml')
  if (root.querySelector('parsererror') || !root.querySelector('infNFe')) {
    throw new Error('O XML da NF-e não pôde ser lido.')
  }
  const read = (path: string, parent: ParentNode = root) =>
    escapeHtml(parent.querySelector(path)?.textContent?.trim() ?? '')
  const money = (path: string, parent: ParentNode = root) => formatNumber(read(path, parent))
  const address = (party: string) =>
    `${read(`${party} xLgr`)}, ${read(`${party} nro`)} - ${read(`${party} xBairro`)} - ${read(`${party} xMun`)} / ${read(`${party} UF`)}`
  const issued = root.querySelector('ide dhEmi')?.textContent
  const rows = Array.from(root.querySelectorAll('det'), item => {
    const cells = [read('cProd', item), read('xProd', item), read('NCM', item), read('CFOP', item), read('uCom', item)]
    const figures = [formatNumber(read('qCom', item), 3), money('vUnCom', item), money('vProd', item)]
    return `<tr>${cells.map(cell => `<td>${cell}</td>`).join('')}${figures.map(figure => `<td class="number">${figure}</td>`).join('')}</tr>`
  })
  return `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><title>DANFE</title><style>${STYLE}</style>
<section><h1>DANFE</h1><p>Documento Auxiliar da Nota Fiscal Eletrônica</p>
<p>Nº ${read('ide nNF')} • Série ${read('ide serie')} • Emissão ${issued ? dateLibrary(issued).format('DD/MM/YYYY HH:mm') : ''}</p>
<p class="key">${escapeHtml(key.replace(/(.{4})/g, '$1 ').trim())}</p>
<p>Protocolo de autorização: ${read('infProt nProt')}</p></section>
<section><b>Emitente</b><br>${read('emit xNome')}<br>CNPJ ${read('emit CNPJ')} • IE ${read('emit IE')}<br>${address('enderEmit')}</section>
<section><b>Destinatário</b><br>${read('dest xNome')}<br>CPF/CNPJ ${read('dest CNPJ') || read('dest CPF')}<br>${address('enderDest')}</section>
<table><tr>${['Código', 'Descrição', 'NCM', 'CFOP', 'Un', 'Qtde', 'Valor unitário', 'Valor total'].map(title => `<th>${title}</th>`).join('')}</tr>${rows.join('')}</table>
<section><p>Base do ICMS R$ ${money('ICMSTot vBC')} • ICMS R$ ${money('ICMSTot vICMS')} • Desconto R$ ${money('ICMSTot vDesc')}</p>
<h1>Total da nota R$ ${money('ICMSTot vNF')}</h1><p>${read('infAdic infCpl')}</p></section></html>`
}

/** Prints the sheet on the system printer named by the printer settings, else on the system's own choice. */
export async function printDanfe(xml: string, key: string): Promise<void> {
  const { printer } = getLocalSettings()
  const isSystemPrinter = printer?.connection === 'system' || printer?.model === 'inkjet'
  await requestShell('print_page', {
    printer: isSystemPrinter ? String(printer?.address ?? '') : '',
    html: renderDanfe(xml, key),
  })
}

export async function emailDanfe(recipient: string, xml: string, key: string): Promise<void> {
  await sendEmail({ recipient, subject: 'Sua nota fiscal eletrônica', body: renderDanfe(xml, key) })
}
