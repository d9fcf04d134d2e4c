/*
 * Plays no moves and audits the documents that the other subjects leave behind. Stored and sent
 * documents first have to add up each for itself; then `name` gives a common key by which disk,
 * Portal and tax office are matched. The printed lines are searched for garbage as well. The
 * faults end up in one flat list, which is empty when everything agrees.
 */
import type { Terminal } from '../../../test/terminal'
import { findTwice } from '../../findRecordFaults'
import { GARBAGE } from '../Monkey'
import { readBooks, sumCents, type WholeDocument } from '../readBooks'
import type { CreateSubject } from '../Subject'

/** Every document adds up, has a number of its own, and is the same on the disk, at the Portal and at the tax office. */
export const documents: CreateSubject = () => ({
  async check({ terminal }) {
    const stored = await readBooks(terminal)
    const sent = (await terminal.portal.records('document')) as unknown as WholeDocument[]
    // A document without a number is reported as such and left out of the comparisons by name,
    // where it could not be told from others.
    const numbered = stored.filter(({ document_number }) => document_number)
    const printed = (await terminal.printer.jobs()).flatMap(({ lines }) => lines)
    return [
      ...stored.flatMap(document => findSumFaults(document).map(fault => `No disco, ${name(document)}: ${fault}`)),
      ...sent.flatMap(document => findSumFaults(document).map(fault => `No Portal, ${name(document)}: ${fault}`)),
      ...stored
        .filter(document => !numbered.includes(document))
        .map(({ operation }) => `Ficou um "${operation}" sem número.`),
      ...findTwice(numbered.map(name)).map(number => `O número ${number} foi dado duas vezes.`),
      ...numbered.flatMap(document => {
        // Joining the statuses tests number and content at once: none gives an empty text and two
        // give "active,active", neither of which equals a single status.
        const there = sent.filter(other => name(other) === name(document)).map(({ status }) => status)
        return there.join() === document.status
          ? []
          : [`${name(document)} está "${document.status}"; no Portal, "${there}".`]
      }),
      ...(await findTaxOfficeFaults(terminal, numbered)),
      ...printed.filter(line => GARBAGE.test(line)).map(line => `No papel: "${line}"`),
    ]
  },
})

/**
 * Documents with a `sale_key` are counted by model and series, the others by operation. `Number`
 * drops leading zeros, so series "001" and 1 give the same name.
 */
function name({ sale_key, model, document_series, operation, document_number }: WholeDocument): string {
  return `${sale_key ? `${model}/${Number(document_series)}` : operation}/${Number(document_number)}`
}

function findSumFaults(document: WholeDocument): string[] {
  const { documentproduct: lines, documentpayment: payments, operation, status } = document
  const total = sumCents([document], 'total_document')
  // A first try that the power interrupted is cancelled without its payments.
  const isPaid = payments.length > 0 || (operation === 'sale' && status === 'active')
  // Each sum is held against the document's total in cents. A total of 4000 with 5000 received and
  // 1000 change passes. When `isPaid` is false, the spread adds nothing and just the items are
  // compared.
  const sums = {
    'os itens': sumCents(lines, 'total_item'),
    ...(isPaid && {
      'os pagamentos': sumCents(payments, 'total_payment'),
      'os recebidos menos o troco': sumCents(payments, 'total_received') - sumCents([document], 'total_change'),
    }),
  }
  const wrong = Object.entries(sums).filter(([, cents]) => cents !== total)
  // The item test is written as a negation so that a missing or non-numeric total is caught too,
  // which `total_item < 0` would let through.
  return [
    ...wrong.map(([what, cents]) => `${what} somam ${cents} centavos, o total é ${total}.`),
    ...(lines.some(({ total_item }) => !(total_item >= 0)) ? ['há um item negativo.'] : []),
  ]
}

async function findTaxOfficeFaults({ portal }: Terminal, stored: readonly WholeDocument[]): Promise<string[]> {
  const cancellations = (await portal.calls('/fiscal/cancel')).map(({ fields }) => fields.iddocument)
  return (await portal.records('fiscal')).flatMap(({ fiscalmodel, documentseries, documentnumber, fiscalstatus }) => {
    // Must be built just as `name` builds it for a document with a `sale_key`, or no sale would be
    // found.
    const number = `${fiscalmodel}/${Number(documentseries)}/${Number(documentnumber)}`
    const sale = stored.find(document => document.status === 'active' && name(document) === number)
    // The answer to its cancellation was lost, and the operator was told to try again.
    if (sale && cancellations.includes(sale.iddocument)) return []
    // An active sale and an authorized document must come together or not at all. An authorized
    // document without an active sale is a fault, and so is an active sale with another fiscal
    // status.
    if (Boolean(sale) === (fiscalstatus === 'authorized')) return []
    return [`${number} está "${fiscalstatus}" na SEFAZ, e ${sale ? 'há' : 'não há'} venda ativa no caixa.`]
  })
}
