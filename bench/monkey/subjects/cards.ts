import type { CardBehaviour, CardOperation } from '../../../standins/card'
import type { Terminal } from '../../../test/terminal'
import { move, touch } from '../moves'
import { readBooks, sumCents } from '../readBooks'
import type { CreateSubject } from '../Subject'

const LIBRARY_MISCHIEF: CardBehaviour[] = [{ lose: true }, { blockMs: 1000 }, { prompt: 'Código de segurança' }]
const INTPOS_MISCHIEF: CardBehaviour[] = [
  { inHalves: true },
  { silentConfirmation: true },
  { operation: 'reverse', silentConfirmation: true },
]
/** The operator is told to look a card up, and answers whatever he likes. */
const LOOKED_UP = /TEF não registrada|não respondeu à confirmação|Estorno interrompido|Estorno do cartão não concluído/i

/**
 * What the card machine charged is what the active documents and the paid bills hold, unless the operator was told to
 * settle it by hand.
 */
export const cards: CreateSubject = dice => {
  const model = dice.pick(['sitef', 'sitef', 'paygo'])
  const excused = new Set<string>()
  let wasBusy = false
  return {
    store: {
      card: true,
      settings: { tef: { model } },
      records: { paymentmethod: ['debito', 'credito'].map(reference => ({ reference, tefmodel: model })) },
    },
    answers: { STATUS_WAITING_PAYMENT_METHOD: view => [[4, touch(view, dice.pick([/^crédito/i, /^débito/i]))]] },
    mischief: () => {
      const behaviour = dice.pick<CardBehaviour>([
        { message: 'SALDO INSUFICIENTE' },
        { delayMs: dice.between(200, 1500) },
        { operation: 'reverse', lose: true },
        ...(model === 'sitef' ? LIBRARY_MISCHIEF : INTPOS_MISCHIEF),
      ])
      return [[2, move(`cartão: ${JSON.stringify(behaviour)}`, ({ card }) => card.next(behaviour))]]
    },
    // The busy flag is kept from the last screen seen, because `aroundPowerCut` gets no view to
    // read it from.
    watch: ({ text, isBusy }) => {
      wasBusy = isBusy
      if (LOOKED_UP.test(text)) for (const [, nsu = ''] of text.matchAll(/NSU:? (\d+)/g)) excused.add(nsu)
    },
    // No terminal can know what the machine answered while the power went. Only SiTef holds a charge open until it is told.
    aroundPowerCut: ({ terminal: { card } }) => {
      // A busy terminal may be in the middle of an operation that is already listed, so the last
      // one counts as unknown: 5 listed gives 4, and the slice below starts at the fifth.
      const known = card.operations().length - Number(wasBusy)
      return () => {
        // Read again, to take in operations listed since the count. Busy with an empty list gives
        // -1, and without `Math.max` the slice would then take just the last operation.
        for (const { operation, request, result } of card.operations().slice(Math.max(0, known))) {
          if (operation === 'reverse' || model !== 'sitef') excused.add(String(result.card_nsu ?? request.card_nsu))
        }
      }
    },
    async check({ terminal }) {
      const charged = findStandingCharges(terminal.card.operations())
      const sold = (await readBooks(terminal))
        .flatMap(({ status, documentpayment }) => (status === 'active' ? documentpayment : []))
        .filter(({ tefmodel, card_nsu, tef_reversal }) => tefmodel && card_nsu && tef_reversal !== 'done')
      const paid = [...sold, ...(await readBillsPaidByCard(terminal))]
      // Numbers come from both sides, so a charge without a record and a record without a charge
      // both show up; the absent side counts as 0 cents.
      const numbers = new Set([...charged.keys(), ...paid.map(({ card_nsu }) => String(card_nsu))])
      return [...numbers].flatMap(nsu => {
        const stored = sumCents(
          paid.filter(({ card_nsu }) => card_nsu === nsu),
          'total_payment',
        )
        const cents = charged.get(nsu) ?? 0
        return stored === cents || excused.has(nsu)
          ? []
          : [`Cartão ${nsu}: ${cents} centavos cobrados, ${stored} gravados.`]
      })
    },
  }
}

async function readBillsPaidByCard({ portal }: Terminal) {
  const payments = (await portal.records('receivablepayment')) as {
    value: number
    tef?: { card_nsu?: string } | null
  }[]
  return payments.flatMap(({ value, tef }) => (tef?.card_nsu ? [{ card_nsu: tef.card_nsu, total_payment: value }] : []))
}

/** In cents, by NSU. */
function findStandingCharges(operations: readonly CardOperation[]): Map<string, number> {
  const standing = new Map<string, number>()
  // Order matters, as an operation can undo an earlier charge: charge 11, then charge 12 with
  // `undone: ['11']`, leaves 12 alone.
  for (const { operation, outcome, request, result } of operations) {
    if (outcome === 'refused') continue
    if (operation === 'charge') standing.set(String(result.card_nsu), sumCents([request], 'value'))
    const undone = operation === 'reverse' ? request.card_nsu : result.undone
    // `undone` may be one number, a list or absent; `flat` turns each into a list.
    for (const nsu of [undone].flat()) standing.delete(String(nsu))
  }
  return standing
}
