import { signCommand } from '../../../shell/machine/signedCommand'
import { type Paths, Refusal } from '../answer'
import type { PortalState } from '../PortalState'
import type { Row } from '../tables'

const SIGNATURE_LIFE_MS = 5 * 60_000

/** These requests wait for a terminal whose poll has this flag on. */
const REQUIRED_FLAGS = new Map([
  ['printEscPos', 'activeRemotePrinter'],
  ['ifoodOrder', 'ifoodActive'],
  ['food99Order', 'food99Active'],
])

export const requests: Paths = {
  /** Gives out the oldest request. One whose answer was lost is given out again. */
  'GET /request/verify-pending': (state, { fields, iddevice }) => {
    const request = state.tables
      .list('request')
      .filter(row => row.status === 'pending' || (row.status === 'processing' && row.takenby === iddevice))
      .filter(row => !row.iddevice || row.iddevice === iddevice)
      .find(row => {
        const flag = REQUIRED_FLAGS.get(String(row.requesttype))
        return !flag || fields[flag] === 'true'
      })
    if (!request) return {}
    const { idrequest, requesttype } = request
    state.tables.put('request', String(idrequest), { ...request, status: 'processing', takenby: iddevice })
    const input = requesttype === 'executeJavascript' ? signInput(state, request, iddevice) : request.input
    return { idrequest, requesttype, input }
  },

  'POST /request/finished': (state, { fields }) => {
    const request = state.tables.get('request', fields.idrequest)
    if (!request) throw new Refusal(404, 'Requisição não encontrada.')
    state.tables.put('request', String(fields.idrequest), { ...request, status: fields.status, output: fields.output })
    return {}
  },

  'POST /request/status': (state, { fields }) => ({
    requests: String(fields.idrequests ?? '')
      .split(',')
      .filter(Boolean)
      .map(idrequest => ({ idrequest, status: state.tables.get('request', idrequest)?.status ?? 'expired' })),
  }),
}

/** Signs a command for the terminal that fetches it. A test forges one by giving a `signature` of its own. */
function signInput(state: PortalState, { idrequest, input }: Row, iddevice: string): unknown {
  if (typeof input !== 'object' || input === null || 'signature' in input) return input
  const command = String((input as Row).command)
  const expires = new Date(state.now().getTime() + SIGNATURE_LIFE_MS).toISOString()
  const serialnumber = String(state.tables.get('device', iddevice)?.serialnumber)
  const statement = { serialnumber, idrequest: String(idrequest), expires, command }
  return { command, expires, signature: signCommand(statement, state.diagnosticKeys.privateKey) }
}
