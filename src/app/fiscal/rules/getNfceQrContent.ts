/*
 * Builds the text of a coupon's QR code from the document's key and the store's fiscal settings.
 * The key's first two digits select the state's pair of pages, and the environment selects one
 * page of the pair. With both parts of the store's code present the parameters end in a SHA-1
 * signature; otherwise they go out unsigned in a shorter form.
 */
import { sha1Hex } from '@/helper/Function/digests'
import type { HelperSettings } from '@/type/HelperSettings'

/**
 * The order matters: the environment, 1 or 2, less one is the index into this pair.
 */
type ConsultationPages = readonly [production: string, homologation: string]

/** Where the customer's telephone looks an NFC-e up, by the state's code. */
const CONSULTATION_PAGES: Record<string, ConsultationPages> = {
  11: [
    'http://www.nfce.sefin.ro.gov.br/consultanfce/consulta.jsp',
    'http://www.nfce.sefin.ro.gov.br/consultanfce/consulta.jsp',
  ],
  12: ['http://www.sefaznet.ac.gov.br/nfce/qrcode', 'http://www.hml.sefaznet.ac.gov.br/nfce/qrcode'],
  13: [
    'https://sistemas.sefaz.am.gov.br/nfceweb/consultarNFCe.jsp',
    'https://sistemas.sefaz.am.gov.br/nfceweb-hom/consultarNFCe.jsp',
  ],
  14: ['https://www.sefaz.rr.gov.br/nfce/servlet/qrcode', 'http://200.174.88.103:8080/nfce/servlet/qrcode'],
  15: [
    'https://appnfc.sefa.pa.gov.br/portal/view/consultas/nfce/nfceForm.seam',
    'https://appnfc.sefa.pa.gov.br/portal-homologacao/view/consultas/nfce/nfceForm.seam',
  ],
  16: ['https://www.sefaz.ap.gov.br/nfce/nfcep.php', 'https://www.sefaz.ap.gov.br/nfcehml/nfce.php'],
  17: ['http://www.sefaz.to.gov.br/nfce/qrcode', 'http://homologacao.sefaz.to.gov.br/nfce/qrcode'],
  21: [
    'http://www.nfce.sefaz.ma.gov.br/portal/consultarNFCe.jsp',
    'http://www.hom.nfce.sefaz.ma.gov.br/portal/consultarNFCe.jsp',
  ],
  22: ['http://www.sefaz.pi.gov.br/nfce/qrcode', 'http://www.sefaz.pi.gov.br/nfce/qrcode'],
  23: ['http://nfce.sefaz.ce.gov.br/pages/ShowNFCe.html', 'http://nfceh.sefaz.ce.gov.br/pages/ShowNFCe.html'],
  24: ['http://nfce.set.rn.gov.br/consultarNFCe.aspx', 'http://hom.nfce.set.rn.gov.br/consultarNFCe.aspx'],
  25: ['http://www.sefaz.pb.gov.br/nfce', 'http://www.sefaz.pb.gov.br/nfcehom'],
  26: ['http://nfce.sefaz.pe.gov.br/nfce/consulta', 'http://nfcehomolog.sefaz.pe.gov.br/nfce/consulta'],
  27: ['http://nfce.sefaz.al.gov.br/QRCode/consultarNFCe.jsp', 'http://nfce.sefaz.al.gov.br/QRCode/consultarNFCe.jsp'],
  28: ['http://www.nfce.se.gov.br/nfce/qrcode', 'http://www.hom.nfe.se.gov.br/nfce/qrcode'],
  29: ['http://nfe.sefaz.ba.gov.br/servicos/nfce/qrcode.aspx', 'http://hnfe.sefaz.ba.gov.br/servicos/nfce/qrcode.aspx'],
  31: [
    'https://portalsped.fazenda.mg.gov.br/portalnfce/sistema/qrcode.xhtml',
    'https://hportalsped.fazenda.mg.gov.br/portalnfce/sistema/qrcode.xhtml',
  ],
  32: [
    'http://app.sefaz.es.gov.br/ConsultaNFCe/qrcode.aspx',
    'http://homologacao.sefaz.es.gov.br/ConsultaNFCe/qrcode.aspx',
  ],
  33: [
    'https://consultadfe.fazenda.rj.gov.br/consultaNFCe/QRCode',
    'https://consultadfe.fazenda.rj.gov.br/consultaNFCe/QRCode',
  ],
  35: ['https://www.nfce.fazenda.sp.gov.br/qrcode', 'https://www.homologacao.nfce.fazenda.sp.gov.br/qrcode'],
  41: ['http://www.fazenda.pr.gov.br/nfce/qrcode', 'http://www.fazenda.pr.gov.br/nfce/qrcode'],
  42: ['https://sat.sef.sc.gov.br/nfce/consulta', 'https://hom.sat.sef.sc.gov.br/nfce/consulta'],
  43: ['https://www.sefaz.rs.gov.br/NFCE/NFCE-COM.aspx', 'https://www.sefaz.rs.gov.br/NFCE/NFCE-COM.aspx'],
  50: ['http://www.dfe.ms.gov.br/nfce/qrcode', 'http://www.dfe.ms.gov.br/nfce/qrcode'],
  51: ['http://www.sefaz.mt.gov.br/nfce/consultanfce', 'http://homologacao.sefaz.mt.gov.br/nfce/consultanfce'],
  52: [
    'https://nfeweb.sefaz.go.gov.br/nfeweb/sites/nfce/danfeNFCe',
    'https://nfewebhomolog.sefaz.go.gov.br/nfeweb/sites/nfce/danfeNFCe',
  ],
  53: ['http://www.fazenda.df.gov.br/nfce/qrcode', 'http://www.fazenda.df.gov.br/nfce/qrcode'],
}

/**
 * Compared after Number(), so 2 and "2" both match. Whatever else the setting holds, even nothing,
 * counts as production.
 */
const HOMOLOGATION = 2

/** What the QR code of an NFC-e says: its key and environment, signed with the store's secret code where it has one. */
export function getNfceQrContent({ fiscal }: Pick<HelperSettings, 'fiscal'>, model: string, key: string): string {
  // A key whose first two characters are not in the table finds no pages and yields an empty text,
  // as does a model other than "65".
  const pages = CONSULTATION_PAGES[key.slice(0, 2)]
  if (model !== '65' || !pages) return ''
  const environment = Number(fiscal.fiscalEnvironment) === HOMOLOGATION ? 2 : 1
  const page = pages[environment - 1]
  // One half of the code is not enough to sign, so a missing id or value leads to the unsigned
  // form, which has 3 after the key where the signed one has 2.
  if (!fiscal.cscId || !fiscal.cscValue) return `${page}?p=${key}|3|${environment}`

  // Number() drops the leading zeros of the id: "000001" is signed and sent as 1. The text that is
  // hashed and the text in the address must be the same, so both use this one string.
  const signed = [key, 2, environment, Number(fiscal.cscId)].join('|')
  // The secret value is appended without a separator for the hash only and does not appear in the
  // address. The digest is written in capitals: for environment 2 and id "000001" the parameters
  // read key|2|2|1|DIGEST.
  return `${page}?p=${signed}|${sha1Hex(signed + fiscal.cscValue).toUpperCase()}`
}
