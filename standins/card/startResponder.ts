/** The three IntPos clients: each watches its `Req` folder and answers in `Resp`. */

import { appendFileSync, existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { type CardBehaviour, type CardMachine, isRefusal } from './createCardMachine'

const CLIENTS = [
  { model: 'elgin', folder: 'Cliente', message: 'IntPos.001', status: 'IntPos.Sts' },
  { model: 'scope', folder: 'Tef_Dial', message: 'intpos.001', status: 'intpos.sts' },
  { model: 'paygo', folder: 'PAYGO', message: 'intpos.001', status: 'intpos.sts' },
]
const WATCH_MS = 50
const HALVES_APART_MS = 700
/**
 * A command not listed here has no kind, and `answer` handles it as a confirmation.
 */
const KINDS: Record<string, CardBehaviour['operation']> = { CRT: 'charge', PIX: 'charge', CNC: 'reverse', ADM: 'menu' }
const TYPES: Record<string, string> = {
  1: 'credit-card',
  2: 'debit-card',
  3: 'voucher',
  10: 'credit-card',
  11: 'credit-card',
  20: 'debit-card',
}

type Fields = Record<string, unknown>

/** `drive` stands for "C:/". */
export function startResponder(drive: string, machine: CardMachine) {
  let isStopped = false
  // Set during a pass over the clients, so a timer tick or an outside `look` returns at once
  // instead of overlapping a slow answer.
  let isBusy = false
  let startsAt: number | undefined
  // Kept after its operation because `silentConfirmation` applies to the confirmation that
  // follows.
  let last: CardBehaviour = {}

  async function answer({ model, folder, message, status }: (typeof CLIENTS)[number]): Promise<void> {
    const file = path.join(drive, folder, 'Req', message)
    if (!existsSync(file)) return
    const text = readFileSync(file, 'utf8')
    const request: Record<string, string> = Object.fromEntries(text.split('\r\n').map(line => line.split(' = ')))
    const kind = KINDS[request['000-000'] ?? '']
    // Only peeked at, since several passes may see the request before the client starts; `take`
    // comes later.
    const { startMs, acknowledgesAfterMs } = machine.peek(kind)
    if (startMs) {
      // Set once and kept across passes. Until then the file stays in place, so a request that
      // replaces it is the one read.
      startsAt ??= Date.now() + startMs
      if (Date.now() < startsAt) return
    }
    startsAt = undefined
    // Removed before any waiting, so that the next pass does not carry out the same request again.
    rmSync(file)
    machine.calls.push(text)

    const head = { '000-000': request['000-000'], '001-000': request['001-000'] }
    const acknowledge = () => writeFileSync(path.join(drive, folder, 'Resp', status), format(head))
    // Any request but its confirmation undoes the charge that waited for one.
    machine.finalize(null, !kind)
    if (!kind) return last.silentConfirmation ? undefined : acknowledge()
    if (acknowledgesAfterMs) await sleep(acknowledgesAfterMs)
    acknowledge()
    last = machine.take(kind)
    if (last.delayMs) await sleep(last.delayMs)
    await last.until
    // The folders may be gone after the wait, and a stopped client must not charge any more.
    if (isStopped) return
    // Later spreads win, so `fields` can override the reply. `perform` runs even when the reply is
    // lost, so the bank has done the operation.
    const reply = format({ ...head, ...perform(machine, model, request, last), ...last.fields })
    await writeReply(path.join(drive, folder, 'Resp', message), last.lose ? '\0\0\uFFFD#?' : reply, last.inHalves)
  }

  async function look(): Promise<void> {
    if (isBusy) return
    isBusy = true
    for (const client of CLIENTS) {
      // One client's failure does not keep the others from their turn, and `isBusy` is still
      // reset. Errors after a stop are expected and stay silent.
      await answer(client).catch(error => isStopped || console.error('[CARD]', error))
    }
    isBusy = false
  }

  for (const { folder } of CLIENTS) {
    for (const name of ['Req', 'Resp']) mkdirSync(path.join(drive, folder, name), { recursive: true })
  }
  const timer = setInterval(look, WATCH_MS)
  return {
    look,
    stop() {
      isStopped = true
      clearInterval(timer)
    },
  }
}

function perform(
  machine: CardMachine,
  model: string,
  request: Record<string, string>,
  behaviour: CardBehaviour,
): Fields {
  const refusal = { '009-000': behaviour.code ?? 5, '030-000': behaviour.message ?? 'Transação negada' }
  // The amount comes in cents: "1050" is 10.5.
  const value = Number(request['003-000']) / 100
  if (request['000-000'] === 'ADM') {
    return isRefusal(behaviour) ? refusal : { '009-000': 0, ...toLines('713', 'REDE MODELO\nREIMPRESSAO') }
  }
  if (request['000-000'] === 'CNC') {
    const receipt = machine.reverse(request['012-000'] ?? '', value, behaviour)
    return receipt
      ? { '009-000': 0, '010-000': 'REDE MODELO', ...toLines('713', receipt), ...toLines('715', receipt) }
      : refusal
  }
  // A code that is missing or not in `TYPES` counts as Pix.
  const type = TYPES[request['011-000'] ?? request['731-000'] ?? ''] ?? 'pix'
  const card = machine.charge({ value, installments: Number(request['018-000']), type, model, coupon: null }, behaviour)
  if (!card) return refusal
  return {
    '003-000': request['003-000'],
    '009-000': 0,
    '010-000': card.card_acquirer,
    '010-004': card.card_bin,
    '012-000': card.card_nsu,
    '013-000': card.card_authorization_code,
    '022-000': String(card.card_receipt_date).split('-').reverse().join(''),
    '023-000': String(card.card_receipt_time).replaceAll(':', ''),
    '027-000': card.control_code,
    '030-000': 'Transação aprovada',
    '040-000': card.card_brand,
    ...(card.short_print ? toLines('711', String(card.short_print)) : {}),
    ...toLines('713', String(card.customer_print)),
    ...toLines('715', String(card.store_print)),
    '740-000': card.card_number,
  }
}

/**
 * Numbers the lines from 001 and quotes them: field "713" with "A\nB" gives `713-001` as "A" and
 * `713-002` as "B", quotes included.
 */
function toLines(field: string, receipt: string): Fields {
  return Object.fromEntries(
    receipt.split('\n').map((line, index) => [`${field}-${String(index + 1).padStart(3, '0')}`, `"${line}"`]),
  )
}

function format(fields: Fields): string {
  // The closing `999-999` goes last. Undefined values are dropped here, which is how `fields`
  // leaves one out.
  return Object.entries({ ...fields, '999-999': 0 })
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${key} = ${value}`)
    .join('\r\n')
}

async function writeReply(file: string, text: string, inHalves = false): Promise<void> {
  // The first half ends just before the NSU's field. Without that field the index is -1, and the
  // halves split before the last character.
  const cut = inHalves ? text.indexOf('012-000') : text.length
  writeFileSync(`${file}.tmp`, text.slice(0, cut))
  // Renaming makes the text appear in one step, so a reader polling for the file does not catch it
  // half written.
  renameSync(`${file}.tmp`, file)
  if (!inHalves) return
  await sleep(HALVES_APART_MS)
  appendFileSync(file, text.slice(cut))
}
