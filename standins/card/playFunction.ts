/** The conversation of each function of the card library, line by line. */

import type { CardBehaviour, CardMachine } from './createCardMachine'
import type { createPinPad } from './createPinPad'

/**
 * `blockMs` is how long the call that delivers a line of command 23 takes to return.
 */
type Line = [command: number, fieldType: number, text: string, blockMs?: number]
/** Yields lines, is given the terminal's answers, and returns the function's code. */
export type Routine = Generator<Line, number, string>
type Start = { code: number; amount: string; coupon: string }
type PinPad = ReturnType<typeof createPinPad>

export const CRASH = -9999
const REFUSED = -40
const WAIT: Line = [23, -1, '']
const TYPES: Record<number, string> = { 0: 'credit-card', 2: 'debit-card', 3: 'credit-card', 122: 'pix' }

/**
 * Reads Brazilian notation: "1.234,50" loses its dot, then its comma becomes a point, giving
 * 1234.5.
 */
const readAmount = (text: string) => Number(text.replaceAll('.', '').replace(',', '.'))

export function playFunction(machine: CardMachine, pinPad: PinPad, start: Start): Routine {
  switch (start.code) {
    case 110:
      return playMenu()
    case 130:
      return listPending(machine)
    case 200:
      return playReversal(machine)
    case 789:
      return playReading(pinPad)
    default:
      return playCharge(machine, start)
  }
}

function* playCharge(machine: CardMachine, { code, amount, coupon }: Start): Routine {
  // Taken when the routine first runs, so a behaviour queued between `Inicia` and the first
  // `Continua` still counts.
  const behaviour = machine.take('charge')
  let installments = 1
  if (code <= 3) {
    yield [4, -1, 'Selecione a forma de pagamento']
    const form = yield [21, -1, '1:A Vista;2:Parcelado pelo Estabelecimento;']
    if (form === '2') installments = Number(yield [30, 505, 'Forneca o numero de parcelas'])
  }
  if (behaviour.prompt) yield [30, 500, behaviour.prompt]
  yield [3, -1, code === 122 ? 'Aguardando o pagamento do Pix' : 'Aproxime, insira ou passe o cartão']
  if (behaviour.blockMs) yield [23, -1, '', behaviour.blockMs]
  // The clock starts after the questions are answered. The loop yields at least one wait line,
  // even with no delay.
  const paidAt = Date.now() + (behaviour.delayMs ?? 0)
  do yield WAIT
  while (Date.now() < paidAt)

  const request = { value: readAmount(amount), installments, type: TYPES[code] ?? 'other', model: 'sitef', coupon }
  const card = machine.charge(request, behaviour)
  if (!card) return yield* refuse(behaviour)
  // The bank has already recorded the charge, so it stays open there although the terminal gets no
  // NSU.
  if (behaviour.lose) return CRASH
  // For model "sitef" the date has slashes: "05/03/2024" and "14:07:09" become "2024030514:07:09",
  // then "20240305140709" once the colons go.
  const moment = `${String(card.card_receipt_date).split('/').reverse().join('')}${card.card_receipt_time}`
  const fields = {
    100: card.card_modality,
    105: moment.replaceAll(':', ''),
    121: card.customer_print,
    122: card.store_print,
    131: '00005',
    134: card.card_nsu,
    135: card.card_authorization_code,
    136: card.card_bin,
    156: card.card_institution_name,
    505: card.card_installments,
  }
  // Integer keys come out in ascending order. Empty values are skipped, so a Pix charge sends no
  // card fields.
  for (const [type, value] of Object.entries(fields)) if (value) yield [0, Number(type), String(value)]
  yield [1, -1, 'Transação aprovada']
  yield [13, -1, '']
  return 0
}

function* refuse({ message, code }: CardBehaviour): Routine {
  if (message) yield [1, -1, message]
  // `REFUSED` also covers a reversal that the bank turned down by itself, because NSU or value
  // matched no charge.
  return code ?? REFUSED
}

function* playReversal(machine: CardMachine): Routine {
  const behaviour = machine.take('reverse')
  if (behaviour.prompt) yield [30, 500, behaviour.prompt]
  yield [4, -1, 'Selecione o tipo de cancelamento']
  yield [
    21,
    -1,
    '1:Cancelamento de Cartao de Debito;2:Cancelamento de Cartao de Credito;3:Cancelamento Carteira Digital;',
  ]
  // The order of the questions matters, as answers are matched by position. The date's answer is
  // not used.
  const amount = yield [34, 146, 'Digite o valor da transacao']
  yield [30, 515, 'Data da transacao (DDMMAAAA)']
  const nsu = yield [30, 516, 'Forneca o numero do documento a ser cancelado']
  const receipt = machine.reverse(nsu, readAmount(amount), behaviour)
  if (!receipt) return yield* refuse(behaviour)
  if (behaviour.lose) return CRASH
  yield [0, 121, receipt]
  yield [0, 122, receipt]
  return 0
}

function* playMenu(): Routine {
  yield [4, -1, 'Selecione a opção desejada']
  const choice = yield [21, -1, '1:Teste de comunicação;2:Reimpressão de comprovante;']
  if (choice === '2') yield [0, 121, 'REDE MODELO\nREIMPRESSAO']
  yield [22, -1, choice === '2' ? 'Comprovante reimpresso' : 'Comunicação OK']
  return 0
}

function* listPending(machine: CardMachine): Routine {
  for (const coupon of machine.openCoupons()) {
    // The coupon must be a time in milliseconds: "1700000000000" gives "20231114221320000", hence
    // date "20231114" and time "221320", in UTC. Text that is no number makes `toISOString` throw.
    const moment = new Date(Number(coupon)).toISOString().replace(/\D/g, '')
    yield [0, 160, coupon]
    yield [0, 163, moment.slice(0, 8)]
    yield [0, 164, moment.slice(8, 14)]
  }
  return 0
}

function* playReading(pinPad: PinPad): Routine {
  // The answer to this first line picks the question: "7" asks for the CPF, anything else for the
  // PIN. The next three answers are ignored.
  const code = yield [29, 2967, '']
  for (const type of [2968, 2969, 2970]) yield [29, type, '']
  let typed = ''
  const takeBack = pinPad.ask(code === '7' ? 'cpf' : 'pin', digits => {
    typed = digits
  })
  // The terminal may abandon the routine while it waits; the `finally` then clears the display.
  // After typing, taking back does nothing.
  try {
    while (!typed) yield WAIT
  } finally {
    takeBack()
  }
  yield [0, 2971, typed]
  return 0
}
