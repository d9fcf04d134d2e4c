import { type Paths, Refusal } from '../answer'

export const requests: Paths = {
  /** One at a time; one whose answer was lost is given out again. */
  'GET /request/verify-pending': (state, { fields, iddevice }) => {
    const printsForOthers = fields.activeRemotePrinter === 'true'
    const request = state.tables
      .list('request')
      .filter(row => row.status === 'pending' || (row.status === 'processing' && row.takenby === iddevice))
      .find(row => (row.iddevice ? row.iddevice === iddevice : !row.productionplace || printsForOthers))
    if (!request) return {}
    state.tables.put('request', String(request.idrequest), { ...request, status: 'processing', takenby: iddevice })
    return { idrequest: request.idrequest, requesttype: request.requesttype, input: request.input }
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
