/*
 * Plays the Portal's part during a game: it asks for printing, synchronising, new settings and
 * clearing a pending sale, while the cashier sometimes wanders into the settings. Tickets are
 * numbered from one running count, so the closing check can search all the printed paper for a
 * number that came out twice.
 */
import { findTwice } from '../../findRecordFaults'
import { inOrder, move, pause, type } from '../moves'
import type { CreateSubject } from '../Subject'
import { COUNTERS } from './counter'

const TICKET = /Ficha \d+\./g

/** The back office sends requests at any moment, some answers get lost, and somebody looks into the settings. */
export const backOffice: CreateSubject = (dice, saleModel) => {
  if (!COUNTERS.includes(saleModel) || dice.chance(0.6)) return null
  let sent = 0
  /** A power cut between the paper and the note of it prints a ticket again: better twice than never. */
  let sentBeforeCut = 0
  // The input is built only when the move is played. The list of mischief is made anew for each
  // draw, and counting there would use up numbers for tickets that were not sent.
  const ask = (type: string, input: () => object) =>
    move(`Portal pede ${type}`, ({ portal }) => portal.requests({ type, input: input() }))
  const visitSettings = () =>
    inOrder(
      move('abre /Settings', terminal => terminal.evaluate(() => window._history?.push('/Settings'))),
      pause(dice.between(50, 600)),
      type(dice.pick(['som', 'troco', 'xyz'])),
      move('sai dos ajustes', ({ page }) =>
        page.$$eval('.settings-title button', (buttons, index) => buttons[index]?.click(), dice.pick([0, 1])),
      ),
    )
  return {
    store: { settings: { presale: { active: true, activeRemotePrinter: true } } },
    mischief: () => [
      [3, ask('printEscPos', () => ({ content: btoa(`Ficha ${++sent}.\n`) }))],
      [1, ask('synchronize', () => ({ mode: dice.pick(['complete', 'changed']) }))],
      [1, ask('updateSettings', () => ({ sound: { volume: dice.between(1, 100) } }))],
      [1, ask('clearPendingSale', () => ({ mode: dice.pick(['inspect', 'clear']) }))],
    ],
    answers: { STATUS_WAITING_PRODUCT: view => [[view.isCovered || view.isOpen ? 0 : 3, visitSettings()]] },
    // The count is taken once the terminal is up again: with 5 sent by then, doubles of tickets 1
    // to 5 are excused and those from 6 on are reported.
    aroundPowerCut: () => () => {
      sentBeforeCut = sent
    },
    async check({ terminal }) {
      // With latin1 each byte becomes one character, so printer control bytes can't garble the
      // text around them.
      const paper = (await terminal.printer.jobs()).map(job => job.bytes.toString('latin1')).join('')
      return findTwice(paper.match(TICKET) ?? [])
        .filter(ticket => Number(ticket.replace(/\D/g, '')) > sentBeforeCut)
        .map(ticket => `${ticket} Saiu duas vezes.`)
    },
  }
}
