import type { Terminal } from '../test/terminal'
import { readBooks } from './monkey/readBooks'

/**
 * Where the bank and the terminal disagree. A charge is a stored payment, a payment of the open sale, undone, or one whose
 * NSU the operator was shown as pending.
 */
export async function findCardFaults(terminal: Terminal, shownAsPending: ReadonlySet<string>): Promise<string[]> {
  const stored = (await readBooks(terminal))
    .filter(({ document_number, status }) => document_number && status === 'active')
    .flatMap(({ documentpayment }) => documentpayment.filter(({ tefmodel }) => tefmodel))
  const { paymentList } = await terminal.state('SceneSale')
  const known = new Set([...[...stored, ...paymentList].map(({ card_nsu }) => card_nsu), ...shownAsPending])
  const charged = terminal.card.ledger().filter(({ state }) => state === 'confirmed')
  return [
    ...charged.filter(({ nsu }) => !known.has(nsu)).map(({ nsu }) => `Cartão ${nsu} cobrado sem venda e sem aviso.`),
    ...stored
      .filter(
        ({ card_nsu, total_payment }) =>
          !charged.some(({ nsu, value }) => nsu === card_nsu && value === Number(total_payment)),
      )
      .map(({ card_nsu }) => `Cartão ${card_nsu} gravado sem a sua cobrança.`),
  ]
}
