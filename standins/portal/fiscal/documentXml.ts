import type { Row } from '../tables'
import type { Numbering } from './accessKey'

type Party = { key: string; protocol: string; issued: string; numbering: Numbering; store: Row }

/** The authorized document as the tax authority keeps it, with all that its printed form shows. */
export function buildDocumentXml(document: Row, lines: readonly Row[], payments: readonly Row[], party: Party): string {
  const { key, protocol, issued, numbering, store } = party
  const items = lines.map((line, index) =>
    element(
      'det',
      [
        element('prod', [
          element('cProd', line.product_code ?? line.idproduct),
          element('cEAN', line.product_ean ?? 'SEM GTIN'),
          element('xProd', line.product_name),
          element('NCM', line.ncm),
          element('CFOP', line.cfop),
          element('uCom', line.unit),
          element('qCom', decimal(line.quantity, 4)),
          element('vUnCom', decimal(line.price)),
          element('vProd', decimal(line.total_gross)),
          element('vDesc', decimal(Number(line.total_discount ?? 0) + Number(line.total_promotion ?? 0))),
        ]),
        element('imposto', [
          element('ICMS', [
            element('ICMS00', [
              element('orig', line.origin ?? 0),
              element('CST', line.icms_cst ?? '00'),
              element('vBC', decimal(line.total_icms_base)),
              element('pICMS', decimal(line.icms_aliquota)),
              element('vICMS', decimal(line.total_icms)),
            ]),
          ]),
        ]),
      ],
      ` nItem="${index + 1}"`,
    ),
  )
  const information = element(
    'infNFe',
    [
      element('ide', [
        element('cUF', store.stateCode),
        element('natOp', document.operation === 'sale-return' ? 'DEVOLUCAO DE VENDA' : 'VENDA'),
        element('mod', numbering.model),
        element('serie', numbering.series),
        element('nNF', numbering.number),
        element('dhEmi', issued),
        element('tpNF', document.operation === 'sale-return' ? 0 : 1),
        element('tpAmb', 2),
      ]),
      element('emit', [
        element('CNPJ', onlyDigits(store.cnpj)),
        element('xNome', store.socialName),
        element('xFant', store.fancyName),
        element('enderEmit', [
          element('xLgr', store.address),
          element('nro', store.addressNumber),
          element('xBairro', store.neighborhood),
          element('cMun', store.cityCode),
          element('xMun', store.cityName),
          element('UF', store.stateAbbreviation),
          element('CEP', onlyDigits(store.cep)),
        ]),
        element('IE', store.ie),
      ]),
      ...customer(document),
      ...items,
      element('total', [
        element('ICMSTot', [
          element('vBC', decimal(document.total_icms_base)),
          element('vICMS', decimal(document.total_icms)),
          element('vProd', decimal(document.total_gross)),
          element('vFrete', decimal(document.total_delivery_fee)),
          element('vDesc', decimal(Number(document.total_discount ?? 0) + Number(document.total_promotion ?? 0))),
          element('vOutro', decimal(document.total_surcharge)),
          element('vNF', decimal(document.total_document)),
        ]),
      ]),
      element('transp', [element('modFrete', 9)]),
      element(
        'pag',
        payments.map(payment => element('detPag', [element('vPag', decimal(payment.total_payment))])),
      ),
      element('infAdic', [element('infCpl', document.note)]),
    ],
    ` versao="4.00" Id="NFe${key}"`,
  )
  const authorization = element('infProt', [
    element('tpAmb', 2),
    element('chNFe', key),
    element('dhRecbto', issued),
    element('nProt', protocol),
    element('cStat', 100),
    element('xMotivo', 'Autorizado o uso da NF-e'),
  ])
  return `<?xml version="1.0" encoding="UTF-8"?><nfeProc versao="4.00" xmlns="http://www.portalfiscal.inf.br/nfe">${element('NFe', [information])}${element('protNFe', [authorization], ' versao="4.00"')}</nfeProc>`
}

function customer(document: Row): string[] {
  const cpfCnpj = onlyDigits(document.customer_cpf_cnpj)
  if (!cpfCnpj) return []
  return [
    element('dest', [element(cpfCnpj.length > 11 ? 'CNPJ' : 'CPF', cpfCnpj), element('xNome', document.customer_name)]),
  ]
}

/** Without a value there is no element. */
function element(name: string, content: unknown, attributes = ''): string {
  const inner = Array.isArray(content) ? content.join('') : escapeXml(content)
  return inner === '' ? '' : `<${name}${attributes}>${inner}</${name}>`
}

function escapeXml(value: unknown): string {
  return String(value ?? '').replace(/[<>&"']/g, character => `&#${character.charCodeAt(0)};`)
}

function decimal(value: unknown, decimals = 2): string {
  return (Number(value) || 0).toFixed(decimals)
}

function onlyDigits(value: unknown): string {
  return String(value ?? '').replace(/\D/g, '')
}
