/** The gate is the turnstile at the door. Its own program reads one small file for each comanda: L lets it through, C holds it. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { requestShell } from '@/core/shell'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { escapeXml } from '@/helper/Function/jsonToXml'
import { isDesktopShell } from '@/helper/Function/platform'
import { logFailure } from '@/helper/Function/report/logFailure'
import { getPreSaleType } from '@/order/rules/preSaleBill'
import type { PreSale } from '@/type/SceneSale'
import { PRESALETYPE_DELIVERY, PRESALETYPE_WAIT } from '@/type/sale'

type GateEvent = 'L' | 'C'

/** The numbers of these presales are not those of the cards that guests hold. */
const TYPES_WITHOUT_CARD: readonly string[] = [PRESALETYPE_DELIVERY, PRESALETYPE_WAIT]

/** The gate outlives every sale. */
const gate = {
  /** Files are written in the order of the calls: a release must not be overtaken by an older hold. */
  lastWrite: Promise.resolve() as Promise<unknown>,
  /** The presales released since the poll under way asked for its list; null between polls. */
  released: null as Set<string> | null,
}

/** The numbers under which presales are held, by their ids. A waiter may give one another number, also while this is closed. */
const HELD_KEY = 'ticketGateHeld'
const readHeld = async () => ((await db.meta.get(HELD_KEY))?.value ?? {}) as Record<string, string>

export function buildTicketGateXml(identificator: string, event: GateEvent): string {
  return [
    '<DATAPACKET Version="2.0"><METADATA><FIELDS>',
    '<FIELD attrname="ID_COMANDA" fieldtype="string" WIDTH="20"/><FIELD attrname="EVENTO" fieldtype="string" WIDTH="1"/>',
    '</FIELDS><PARAMS/></METADATA>',
    `<ROWDATA><ROW RowState="4" ID_COMANDA="${escapeXml(identificator)}" EVENTO="${event}"/></ROWDATA></DATAPACKET>`,
  ].join('')
}

/** The number that is held for the presale, where it is not the one given here. */
export async function findHeldNumber({ idpresale, identificator }: PreSale): Promise<string | null> {
  const held = (await readHeld())[idpresale]
  return held && held !== identificator ? held : null
}

/** A card is held for its last presale: no more numbers are kept than there are cards. */
function noteGateEvent({ idpresale, identificator }: PreSale, event: GateEvent): Promise<void> {
  return db.transaction('rw', db.meta, async () => {
    const held = await readHeld()
    const others = Object.entries(held).filter(([id, number]) => id !== idpresale && number !== identificator)
    const value = Object.fromEntries(event === 'C' ? [...others, [idpresale, identificator ?? '']] : others)
    await db.meta.put({ key: HELD_KEY, value })
  })
}

/** Throws when the file is not there afterwards. */
export function writeTicketGateFile(preSale: PreSale, event: GateEvent): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    const { ticketGateModel, ticketGateDirName: folder } = getState().HelperSettings.presale
    const hasGate = ticketGateModel === 'henry' && folder && isDesktopShell()
    if (!hasGate || TYPES_WITHOUT_CARD.includes(getPreSaleType(preSale))) return
    const name = preSale.identificator ?? ''
    const write = () => requestShell('write_ticket_gate_file', { folder, name, text: buildTicketGateXml(name, event) })
    gate.lastWrite = gate.lastWrite.then(write, write)
    await gate.lastWrite
    await noteGateEvent(preSale, event)
  }
}

/** Lets the guest of a paid or deleted comanda leave. A failure is shown, and stops nothing. */
export function createLiberationFile(preSale: PreSale): AppThunk<Promise<void>> {
  return async dispatch => {
    gate.released?.add(preSale.idpresale)
    try {
      await dispatch(writeTicketGateFile(preSale, 'L'))
    } catch (error) {
      logFailure('Falha ao criar o arquivo de liberação da catraca:', error)
      showFastMessage('Falha ao criar o arquivo de liberação da catraca!', 'error', 5000)
    }
  }
}

/** Runs a poll, unless one is under way, and lets it know which presales are released meanwhile. */
export async function watchReleases(poll: (released: ReadonlySet<string>) => Promise<void>): Promise<void> {
  if (gate.released) return
  gate.released = new Set()
  try {
    await poll(gate.released)
  } finally {
    gate.released = null
  }
}
