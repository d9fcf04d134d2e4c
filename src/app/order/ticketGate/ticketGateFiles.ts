/** The gate is the turnstile at the door. Its own program reads one small file for each comanda: L lets it through, C holds it. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { requestShell } from '@/core/shell'
import type { AppThunk } from '@/core/store'
import { escapeXml } from '@/helper/Function/jsonToXml'
import { isDesktopShell } from '@/helper/Function/platform'
import { getPreSaleType } from '@/order/rules/preSaleBill'
import type { PreSale } from '@/type/SceneSale'
import { PRESALETYPE_DELIVERY, PRESALETYPE_WAIT } from '@/type/sale'

type GateEvent = 'L' | 'C'

/** The numbers of these presales are not those of the cards that guests hold. */
const TYPES_WITHOUT_CARD: readonly string[] = [PRESALETYPE_DELIVERY, PRESALETYPE_WAIT]

export function buildTicketGateXml(identificator: string, event: GateEvent): string {
  return [
    '<DATAPACKET Version="2.0"><METADATA><FIELDS>',
    '<FIELD attrname="ID_COMANDA" fieldtype="string" WIDTH="20"/><FIELD attrname="EVENTO" fieldtype="string" WIDTH="1"/>',
    '</FIELDS><PARAMS/></METADATA>',
    `<ROWDATA><ROW RowState="4" ID_COMANDA="${escapeXml(identificator)}" EVENTO="${event}"/></ROWDATA></DATAPACKET>`,
  ].join('')
}

/** Throws when the file is not there afterwards. */
export function writeTicketGateFile(preSale: PreSale, event: GateEvent): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    const { ticketGateModel, ticketGateDirName: folder } = getState().HelperSettings.presale
    const hasGate = ticketGateModel === 'henry' && folder && isDesktopShell()
    if (!hasGate || TYPES_WITHOUT_CARD.includes(getPreSaleType(preSale))) return
    const name = preSale.identificator ?? ''
    await requestShell('write_ticket_gate_file', { folder, name, text: buildTicketGateXml(name, event) })
  }
}

/** Lets the guest of a paid or deleted comanda leave. A failure is shown, and stops nothing. */
export function createLiberationFile(preSale: PreSale): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(writeTicketGateFile(preSale, 'L'))
    } catch (error) {
      console.error('Falha ao criar o arquivo de liberação da catraca:', error)
      showFastMessage('Falha ao criar o arquivo de liberação da catraca!', 'error', 5000)
    }
  }
}
