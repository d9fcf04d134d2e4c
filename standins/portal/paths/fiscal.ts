/*
 * Answers a terminal's requests to authorize, cancel and look up fiscal documents, with one row
 * per document in the `fiscal` table under its iddocument. Transmitting settles the numbering
 * first, then the key built from it, then the protocol and the XML. Cancelling and synchronizing
 * later read the row this leaves behind. Authorizations and cancellations draw their protocols
 * from the same counter in the state.
 */
import { type Paths, Refusal } from '../answer'
import { asList } from '../asList'
import { buildAccessKey, type Numbering } from '../fiscal/accessKey'
import { buildDocumentXml } from '../fiscal/documentXml'
import { nextNumber } from '../fiscal/nextNumber'
import { formatTime, type PortalState } from '../PortalState'
import { encodeData } from '../payload'
import type { Row } from '../tables'

export const fiscal: Paths = {
  /** Authorizes a document; asked again for the same one, it answers the same. */
  'POST /fiscal/transmit': (state, { fields, iddevice }) => {
    const document = fields.document as Row | undefined
    if (!document?.iddocument) throw new Refusal(422, 'Documento não informado.')
    const known = state.tables.get('fiscal', document.iddocument)
    // Returning before the numbering means that a repeat uses up neither a number nor a protocol.
    // A document cancelled in the meantime comes back with its cancelled row.
    if (known) return known

    const lines = asList(fields.arr_documentproduct)
    const payments = asList(fields.arr_documentpayment)
    const { store = {}, fiscal: settings = {} } = state.settings.of(iddevice).settings
    // The later spread wins, so a value sent in `legacy` overrides the device's stored setting of
    // the same name.
    const numbering = numberingOf(state, document, { ...settings, ...(fields.legacy as Row) })
    const created = new Date(String(document.created ?? ''))
    // A missing or unreadable `created` gives an invalid date, whose time is NaN. The portal's
    // clock then stands in, for the key as well as for the XML.
    const issued = Number.isNaN(created.getTime()) ? state.now() : created
    const key = document.sale_key || buildAccessKey({ stateCode: store.stateCode, cnpj: store.cnpj }, issued, numbering)
    const answer = authorize(state, String(document.iddocument), { ...numbering, key: String(key) })
    const withXml = {
      ...answer,
      fiscalxml: buildDocumentXml(document, lines, payments, {
        key: String(key),
        protocol: String(answer.fiscalprotocol),
        issued: issued.toISOString(),
        numbering,
        store,
      }),
    }
    // `authorize` has already stored the row without XML, which needs the protocol given there.
    // This second put adds it.
    state.tables.put('fiscal', String(document.iddocument), withXml)
    return withXml
  },

  /** Cancels what the tax authority knows; asked again, it answers the same. */
  'POST /fiscal/cancel': (state, { fields }) => {
    const cancelled = cancelFiscal(state, String(fields.iddocument))
    if (cancelled) return cancelled
    if (state.tables.get('document', fields.iddocument)) return { cancellationstatus: 'not_transmitted' }
    throw new Refusal(404, 'Documento não encontrado.')
  },

  /** The news about documents that the terminal still holds without protocol. */
  'POST /synchronize/documentfiscal': (state, { fields }) => ({
    data: encodeData(
      asList<string>(fields.references).flatMap(reference => {
        // A reference without a fiscal row is left out of the answer instead of being sent with
        // empty fields.
        const known = state.tables.get('fiscal', reference)
        if (!known) return []
        const { fiscalkey, fiscalqrcode, fiscalprotocol, fiscalstatus } = known
        return [{ reference, fiscalkey, fiscalqrcode, fiscalprotocol, fiscalstatus }]
      }),
    ),
  }),
}

/** Gives a document its protocol; a contingency gets it when it is uploaded. */
export function authorize(state: PortalState, iddocument: string, numbered: Numbering & { key: string }): Row {
  const { model, number, series, key } = numbered
  const answer = {
    fiscalmodel: model,
    documentnumber: number,
    documentseries: series,
    fiscalkey: key,
    fiscalqrcode: model === '65' ? `https://www.homologacao.nfce.fazenda.sp.gov.br/qrcode?p=${key}|3|2` : null,
    fiscalprotocol: nextProtocol(state),
    fiscalstatus: 'authorized',
    respondedat: formatTime(state.now()),
  }
  state.tables.put('fiscal', iddocument, answer)
  return answer
}

/** Null for a document that was never authorized. */
export function cancelFiscal(state: PortalState, iddocument: string): Row | null {
  const authorized = state.tables.get('fiscal', iddocument)
  if (!authorized) return null
  // A repeated cancellation reuses the stored protocol, so the counter does not move again.
  const cancellationprotocol = authorized.cancellationprotocol ?? nextProtocol(state)
  state.tables.put('fiscal', iddocument, { ...authorized, fiscalstatus: 'cancelled', cancellationprotocol })
  return { cancellationstatus: 'cancelled', cancellationkey: authorized.fiscalkey, cancellationprotocol }
}

/** An NFC-e comes with its number; an NF-e, or one that could not be reserved, is numbered here. */
function numberingOf(state: PortalState, document: Row, settings: Row): Numbering {
  const model = String(document.model || '65')
  // The number counts only together with its key. A document that brings number 12 but no
  // `sale_key` is numbered anew below.
  if (document.document_number && document.sale_key) {
    return { model, series: Number(document.document_series), number: Number(document.document_number) }
  }
  // Settings are named per model: model 55 reads `documentSeries55` and `nextDocumentNumber55`. A
  // missing, empty or zero series becomes 1.
  const series = Number(settings[`documentSeries${model}`] || 1)
  return { model, series, number: nextNumber(state, model, series, settings[`nextDocumentNumber${model}`]) }
}

function nextProtocol(state: PortalState): string {
  // The counter moves before it is used: from 41 it goes to 42 and gives 135260000000042, the
  // prefix followed by eight padded digits.
  state.lastProtocol += 1
  return `1352600${String(state.lastProtocol).padStart(8, '0')}`
}
