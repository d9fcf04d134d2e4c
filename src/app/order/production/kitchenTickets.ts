/**
 * Tickets that the Portal left for the kitchen's printers. Nobody waits for the one of a waiter's order, so this terminal
 * tells when it did not come out. While its printer is off it is kept, and printed once the printer is back.
 */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { printContent } from '@/device/print/printContent'
import { isPrinterAway } from '@/device/print/printOnDesktop'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { logFailure } from '@/helper/Function/report/logFailure'
import { escapeHtml } from '@/helper/Function/text'
import { server } from '@/sync/client/PortalClient'
import { KITCHEN_WAIT_MS } from './kitchenOrders'
import { TELL_THE_KITCHEN } from './productionWarnings'

const PREFIX = 'kitchenTicket/'

export interface KitchenTicket {
  idrequest: string
  /** Null stands for this terminal's own printer. */
  address: string | null
  /** One character for each byte. */
  bytes: string
}

type KeptTicket = KitchenTicket & { since: number }

const getKey = ({ idrequest, address }: KitchenTicket) => `${PREFIX}${idrequest}/${address ?? ''}`

/** The oldest first. */
async function listKeptTickets(): Promise<KeptTicket[]> {
  const rows = await db.meta.where('key').startsWith(PREFIX).toArray()
  const tickets = rows.map(({ value }) => value as KeptTicket)
  return tickets.filter(({ since }) => !isOutdated(since)).sort((a, b) => a.since - b.since)
}

const isOutdated = (since: number) => trustedNow().getTime() - since > KITCHEN_WAIT_MS

/** Throws when the ticket did not come out, also when it is kept. */
export function printTicket(ticket: KitchenTicket): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { address, bytes } = ticket
    // Each try at a printer that is off takes seconds, which the tickets of the other printers would wait.
    const isAway = (await listKeptTickets()).some(kept => kept.address === address)
    try {
      if (!isAway) {
        await printContent(getState(), dispatch, bytes, address)
        return
      }
    } catch (error) {
      if (!isPrinterAway(error)) {
        dispatch(tellOfDoubtfulTicket(ticket, error))
        throw error
      }
      dispatch(tellPrinterIsAway(address))
    }
    const value: KeptTicket = { ...ticket, since: trustedNow().getTime() }
    await db.meta.put({ key: getKey(ticket), value })
    // The printer may be back, and is then found so at once.
    if (isAway) void dispatch(printKeptTickets())
    throw new Error('A impressora está desligada ou fora da rede. O pedido sai se ela voltar em meia hora.')
  }
}

const run = { isUnderWay: false }

/** Tries the printers that were off. */
export function printKeptTickets(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (run.isUnderWay || !getState().HelperSettings.printer.active) return
    run.isUnderWay = true
    try {
      await db.meta
        .where('key')
        .startsWith(PREFIX)
        .filter(({ value }) => isOutdated((value as KeptTicket).since))
        .delete()
      const away = new Set<string | null>()
      for (const ticket of await listKeptTickets()) {
        if (!away.has(ticket.address) && !(await dispatch(printKept(ticket)))) away.add(ticket.address)
      }
    } finally {
      run.isUnderWay = false
    }
  }
}

/** Answers whether its printer is back. */
function printKept(ticket: KeptTicket): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    try {
      await printContent(getState(), dispatch, ticket.bytes, ticket.address)
    } catch (error) {
      if (isPrinterAway(error)) return false
      // The ticket may be out: printed again and again, its order would be cooked as often.
      await db.meta.delete(getKey(ticket))
      dispatch(tellOfDoubtfulTicket(ticket, error))
      return true
    }
    await db.meta.delete(getKey(ticket))
    showFastMessage(`Um pedido que esperava saiu ${namePrinter(ticket.address)}.`)
    await correctAnswer(ticket.idrequest)
    return true
  }
}

/** The Portal was told that the request failed, and a checkout may be about to warn of its order. */
async function correctAnswer(idrequest: string): Promise<void> {
  if ((await listKeptTickets()).some(kept => kept.idrequest === idrequest)) return
  try {
    await server.post('/request/finished', { idrequest, status: 'completed', output: {} })
  } catch (error) {
    logFailure('O Portal não soube que um pedido saiu na impressora do preparo:', error)
  }
}

const namePrinter = (address: string | null) =>
  address ? `na impressora do preparo (${escapeHtml(address)})` : 'na impressora deste caixa'

function tellPrinterIsAway(address: string | null): AppThunk {
  return dialogShow({
    title: 'Impressora do preparo desligada.',
    text: `Um pedido não saiu ${namePrinter(address)}, que está desligada ou fora da rede.<br><br>Ligue a impressora: este pedido e os próximos esperam neste caixa por meia hora e saem sozinhos.`,
  })
}

function tellOfDoubtfulTicket(ticket: KitchenTicket, error: unknown): AppThunk {
  return dispatch => {
    const printAgain = () => dispatch(printTicket(ticket)).catch(() => {}) // told by a notice of its own
    dispatch(
      dialogShow({
        title: 'Falha na impressora do preparo.',
        text: `Um pedido pode não ter saído ${namePrinter(ticket.address)}: ${escapeHtml(getErrorMessage(error))}<br>${TELL_THE_KITCHEN}`,
        buttons: [
          { text: 'Imprimir de novo', color: 'primary', icon: 'print', onClick: printAgain },
          { text: 'Ok', color: 'success', icon: 'check', hotkey: 'enter' },
        ],
      }),
    )
  }
}
