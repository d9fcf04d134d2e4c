import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { approveCharge, type CardResult, type ChargeRequest } from './approveCharge'

/** One thing the bank did: a charge, its reversal, or the end of the charges it held open under one coupon. */
export type CardOperation = {
  operation: 'charge' | 'reverse' | 'finalize'
  request: Record<string, unknown>
  /** What became of it; a lost one was done, but the terminal never heard of it. */
  outcome: 'approved' | 'refused' | 'lost'
  result: Record<string, unknown>
}

/** How the next operation of a kind is treated. */
export type CardBehaviour = {
  /** A charge when absent. */
  operation?: 'charge' | 'reverse' | 'menu' | 'configure'
  /** Refuses with this text. */
  message?: string
  /** Refuses with this code: the library's return, or the status of a reply file. -6 is a customer who cancels. */
  code?: number
  /** Changes fields of an approved charge, as `card_institution_name`, or `card_nsu` to none; `short_print` adds a short receipt. */
  result?: Record<string, unknown>
  /** The customer takes so long. */
  delayMs?: number
  /** The same, until this has ended; IntPos clients only. */
  until?: Promise<unknown>
  /** It is done, but the terminal never hears of it: the library crashes, an IntPos client answers garbage. */
  lose?: boolean
  /** Library only: it asks this first, with the field type 500 of a password. */
  prompt?: string
  /** Library only: one call does not return for so long. */
  blockMs?: number
  /** IntPos clients only: the client begins so long after the first request, and takes the one that lies there then. */
  startMs?: number
  /** IntPos clients only: the request is taken at once, and acknowledged so late. */
  acknowledgesAfterMs?: number
  /** IntPos clients only: the confirmation is carried out, but never acknowledged. */
  silentConfirmation?: boolean
  /** IntPos clients only: the reply is written in two halves. */
  inHalves?: boolean
  /** IntPos clients only: changes fields of the reply; undefined leaves one out. */
  fields?: Record<string, unknown>
}

export type LedgerRow = { nsu: string; value: number; state: 'open' | 'confirmed' | 'undone' | 'reversed' }

export type CardMachine = ReturnType<typeof createCardMachine>

export const isRefusal = ({ message, code }: CardBehaviour) => message !== undefined || code !== undefined

/**
 * The bank behind every TEF client. It runs beside the terminal, so it outlives the terminal's power cuts; with a file
 * it also knows the cards of earlier runs.
 */
export function createCardMachine(usualDelayMs = 0, file?: string) {
  const rows: (LedgerRow & { coupon: string | null })[] =
    file && existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : []
  const keepRows = () => {
    if (!file) return
    writeFileSync(`${file}.new`, JSON.stringify(rows))
    renameSync(`${file}.new`, file)
  }
  const operations: CardOperation[] = []
  const behaviours: CardBehaviour[] = []
  const findNext = (kind: CardBehaviour['operation']) =>
    behaviours.findIndex(({ operation = 'charge' }) => operation === kind)

  function note(
    operation: CardOperation['operation'],
    request: object,
    { lose }: CardBehaviour,
    result: object | null,
  ) {
    const outcome = !result ? 'refused' : lose ? 'lost' : 'approved'
    operations.push({ operation, request: { ...request }, outcome, result: { ...result } })
  }

  return {
    /** What the terminal sent, in order. */
    calls: [] as string[],
    next: (behaviour: CardBehaviour) => void behaviours.push(behaviour),
    peek: (kind: CardBehaviour['operation']): CardBehaviour => behaviours[findNext(kind)] ?? {},
    take(kind: CardBehaviour['operation']): CardBehaviour {
      const index = findNext(kind)
      return { delayMs: usualDelayMs, ...(index >= 0 && behaviours.splice(index, 1)[0]) }
    },

    /** An approved charge stays open until it is confirmed; null when it is refused. */
    charge(request: ChargeRequest, behaviour: CardBehaviour = {}): CardResult | null {
      const approved = approveCharge(request, rows.length + 1)
      const result = isRefusal(behaviour) ? null : { ...approved, ...behaviour.result }
      const nsu = result?.card_nsu || approved.card_nsu
      if (result) rows.push({ nsu, value: request.value, coupon: request.coupon, state: 'open' })
      keepRows()
      note('charge', request, behaviour, result)
      return result
    },

    /** Answers the receipt, or null. */
    reverse(card_nsu: string, value: number, behaviour: CardBehaviour): string | null {
      const row = rows.find(({ nsu, state }) => nsu === card_nsu && (state === 'open' || state === 'confirmed'))
      const isDone = row !== undefined && row.value === value && !isRefusal(behaviour)
      if (isDone) row.state = 'reversed'
      keepRows()
      note('reverse', { card_nsu, value }, behaviour, isDone ? {} : null)
      return isDone ? `REDE MODELO\nESTORNO\nNSU ${card_nsu}\nVALOR: R$ ${value.toFixed(2).replace('.', ',')}` : null
    },

    /** Ends the open charges of a coupon; those of the IntPos clients have none. */
    finalize(coupon: string | null, confirm: boolean): void {
      const open = rows.filter(row => row.state === 'open' && row.coupon === coupon)
      for (const row of open) row.state = confirm ? 'confirmed' : 'undone'
      if (open.length > 0) keepRows()
      const undone = confirm ? [] : open.map(({ nsu }) => nsu)
      if (open.length > 0 && (coupon !== null || !confirm)) note('finalize', { coupon, confirm }, {}, { undone })
    },

    openCoupons: () => [...new Set(rows.flatMap(({ state, coupon }) => (state === 'open' && coupon ? [coupon] : [])))],
    operations: () => structuredClone(operations),
    ledger: (): LedgerRow[] => rows.map(({ nsu, value, state }) => ({ nsu, value, state })),
  }
}
