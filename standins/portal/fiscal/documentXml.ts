/*
 * Turns the rows of a document, its lines and its payments into one XML string. The helpers each
 * build one branch and hand it up as finished markup inside a list, because a list is joined as it
 * is while plain text gets escaped. Missing values need no branches of their own: an element
 * without content vanishes, together with a parent that is left empty. The fields are written in
 * the order in which the objects name them, and the NF-e schema prescribes a sequence, so
 * reordering properties changes the validity of the result.
 */
import type { Row } from '../tables'
import type { Numbering } from './accessKey'
import { element, elements } from './xmlElements'

/**
 * The key has to be the full 44 characters, since identification reads single positions of it.
 */
type Party = { key: string; protocol: string; issued: string; numbering: Numbering; store: Row }

const HOMOLOGATION = 2
const CONSULTATION = 'https://www.homologacao.nfce.fazenda.sp.gov.br'
/**
 * A payment type that is missing here falls back to 99 in payment.
 */
const PAYMENT_KINDS: Record<string, string> = { cash: '01', 'credit-card': '03', 'debit-card': '04', pix: '17' }

/** The authorized document as the tax authority keeps it, with all that its printed form shows. It is not signed. */
export function buildDocumentXml(document: Row, lines: readonly Row[], payments: readonly Row[], party: Party): string {
  const { key, protocol, issued, numbering, store } = party
  // Customer may answer an empty string, which leaves no trace in the joined list. Lines are
  // numbered from 1 in the order given.
  const information = element(
    'infNFe',
    [
      identification(document, party),
      issuer(store),
      customer(document),
      ...lines.map((line, index) => element('det', item(line), ` nItem="${index + 1}"`)),
      totals(document),
      element('transp', elements({ modFrete: 9 })),
      element('pag', (payments.length ? payments : [null]).map(payment)),
      element('infAdic', elements({ infCpl: document.note })),
    ],
    ` versao="4.00" Id="NFe${key}"`,
  )
  // A QR code stored with the sale wins; one is composed from the key only when that field is
  // empty.
  const qrCode = document.sale_qrcode || `${CONSULTATION}/qrcode?p=${key}|3|${HOMOLOGATION}`
  // The supplement belongs to model 65, the consumer receipt. For another model the empty string
  // makes it disappear.
  const supplement =
    numbering.model === '65' ? element('infNFeSupl', elements({ qrCode, urlChave: `${CONSULTATION}/consulta` })) : ''
  const authorization = elements({
    tpAmb: HOMOLOGATION,
    verAplic: 'DEMO-4.00',
    chNFe: key,
    dhRecbto: issued,
    nProt: protocol,
    cStat: 100,
    xMotivo: 'Autorizado o uso da NF-e',
  })
  return `<?xml version="1.0" encoding="UTF-8"?><nfeProc versao="4.00" xmlns="http://www.portalfiscal.inf.br/nfe">${element('NFe', [information, supplement])}${element('protNFe', [element('infProt', authorization)], ' versao="4.00"')}</nfeProc>`
}

/**
 * Code, emission type and check digit are cut from the key (positions 35 to 42, 34 and 43, counted
 * from 0), so the XML cannot disagree with it. A return changes three fields together: the nature
 * of the operation, tpNF 0 and finNFe 4.
 */
function identification(document: Row, { key, issued, numbering, store }: Party): string {
  const isReturn = document.operation === 'sale-return'
  const isInvoice = numbering.model === '55'
  return element(
    'ide',
    elements({
      cUF: store.stateCode,
      cNF: key.slice(35, 43),
      natOp: isReturn ? 'DEVOLUCAO DE VENDA' : 'VENDA',
      mod: numbering.model,
      serie: numbering.series,
      nNF: numbering.number,
      dhEmi: issued,
      dhSaiEnt: isInvoice ? issued : null,
      tpNF: isReturn ? 0 : 1,
      idDest: 1,
      cMunFG: store.cityCode,
      tpImp: isInvoice ? 1 : 4,
      tpEmis: key[34],
      cDV: key[43],
      tpAmb: HOMOLOGATION,
      finNFe: isReturn ? 4 : 1,
      indFinal: 1,
      indPres: 1,
      procEmi: 0,
      verProc: 'DEMO',
    }),
  )
}

function issuer(store: Row): string {
  const enderEmit = elements({
    xLgr: store.address,
    nro: store.addressNumber,
    xBairro: store.neighborhood,
    cMun: store.cityCode,
    xMun: store.cityName,
    UF: store.stateAbbreviation,
    CEP: withoutMask(store.cep),
  })
  return element(
    'emit',
    elements({
      CNPJ: withoutMask(store.cnpj),
      xNome: store.socialName,
      xFant: store.fancyName,
      enderEmit,
      IE: withoutMask(store.ie),
      CRT: 3,
    }),
  )
}

/**
 * Without a CPF or CNPJ the whole recipient is left out, even when a name or an address is known.
 * More than 11 characters means a CNPJ.
 */
function customer(document: Row): string {
  const cpfCnpj = withoutMask(document.customer_cpf_cnpj)
  if (!cpfCnpj) return ''
  const sent = document.customer_address_data
  // The address may come as JSON text or as an object; null and empty text count as no address.
  // Malformed JSON throws and no document is built.
  const address: Row = (typeof sent === 'string' ? JSON.parse(sent || '{}') : sent) ?? {}
  // A registration without digits, such as the word ISENTO, becomes empty: the indicator turns to
  // 9 and the IE element drops out.
  const registration = String(address.rgie ?? '').replace(/\D/g, '')
  return element(
    'dest',
    elements({
      [cpfCnpj.length > 11 ? 'CNPJ' : 'CPF']: cpfCnpj,
      xNome: document.customer_name,
      enderDest: elements({
        xLgr: address.address,
        nro: address.address_number,
        xCpl: address.address_complement,
        xBairro: address.neighborhood,
        cMun: address.city_code,
        xMun: address.city_name,
        UF: address.state_abbr,
        CEP: withoutMask(address.cep),
      }),
      indIEDest: registration ? 1 : 9,
      IE: registration,
    }),
  )
}

function item(line: Row): string[] {
  // An empty code must be replaced too, hence || and not ??.
  const ean = line.product_ean || 'SEM GTIN'
  const quantity = decimal(line.quantity, 4)
  const price = decimal(line.price, 4)
  const prod = elements({
    cProd: line.product_code ?? line.idproduct,
    cEAN: ean,
    xProd: line.product_name,
    NCM: line.ncm,
    CFOP: line.cfop,
    uCom: line.unit,
    qCom: quantity,
    vUnCom: price,
    vProd: decimal(line.total_gross),
    cEANTrib: ean,
    uTrib: line.unit,
    qTrib: quantity,
    vUnTrib: price,
    vDesc: discount(line) ? decimal(discount(line)) : null,
    indTot: 1,
  })
  const ICMS00 = elements({
    orig: line.origin ?? 0,
    CST: line.icms_cst ?? '00',
    modBC: 3,
    vBC: decimal(line.total_icms_base),
    pICMS: decimal(line.icms_aliquota),
    vICMS: decimal(line.total_icms),
  })
  return elements({ prod, imposto: elements({ ICMS: elements({ ICMS00 }) }), infAdProd: line.note })
}

/**
 * Unlike on a line, a discount of zero is still written here, as 0.00.
 */
function totals(document: Row): string {
  // Spread in several places rather than once, so that the zero amounts land between the others in
  // the schema's order.
  const nothingOf = (...names: string[]) => Object.fromEntries(names.map(name => [name, decimal(0)]))
  const ICMSTot = elements({
    vBC: decimal(document.total_icms_base),
    vICMS: decimal(document.total_icms),
    ...nothingOf('vICMSDeson', 'vFCP', 'vBCST', 'vST', 'vFCPST', 'vFCPSTRet'),
    vProd: decimal(document.total_gross),
    vFrete: decimal(document.total_delivery_fee),
    ...nothingOf('vSeg'),
    vDesc: decimal(discount(document)),
    ...nothingOf('vII', 'vIPI', 'vIPIDevol', 'vPIS', 'vCOFINS'),
    vOutro: decimal(Number(document.total_surcharge ?? 0) - Number(document.total_delivery_fee ?? 0)),
    vNF: decimal(document.total_document),
  })
  return element('total', elements({ ICMSTot }))
}

/** A document without a payment, a return for one, says so with the kind 90. */
function payment(paid: Row | null): string {
  const tPag = paid ? (PAYMENT_KINDS[String(paid.paymentmethod_type)] ?? '99') : '90'
  return element(
    'detPag',
    elements({ tPag, xPag: tPag === '99' ? 'Outros' : null, vPag: decimal(paid?.total_payment) }),
  )
}

/**
 * Promotions and discounts share a single field in the XML, on the lines and in the totals.
 */
function discount({ total_discount, total_promotion }: Row): number {
  return Number(total_discount ?? 0) + Number(total_promotion ?? 0)
}

/**
 * Null, undefined and text that is no number become zero. The separator is a point: 0.5 with four
 * decimals gives 0.5000.
 */
function decimal(value: unknown, decimals = 2): string {
  return (Number(value) || 0).toFixed(decimals)
}

/** A CNPJ may hold letters. */
function withoutMask(value: unknown): string {
  return String(value ?? '')
    .replace(/[^0-9a-z]/gi, '')
    .toUpperCase()
}
