import { type Paths, Refusal } from '../answer'

export const serviceOrders: Paths = {
  /** Reserves the order for the terminal that bills it. */
  'POST /serviceorder/load': (state, { fields, iddevice }) => {
    const order = state.tables.list('serviceorder').find(known => known.code === String(fields.code))
    if (!order) throw new Refusal(404, 'Ordem de serviço não encontrada.')
    const isBilled = state.tables
      .list('document')
      .some(document => document.id_service_order === order.idserviceorder && document.status === 'active')
    if (isBilled) throw new Refusal(409, 'Esta ordem de serviço já foi faturada.')
    if (order.reservedby && order.reservedby !== iddevice) {
      throw new Refusal(409, 'Esta ordem de serviço está aberta em outro caixa.')
    }
    state.tables.put('serviceorder', String(order.idserviceorder), { ...order, reservedby: iddevice })
    return { serviceorder: order }
  },

  'POST /serviceorder/release': (state, { fields }) => {
    const order = state.tables.get('serviceorder', fields.idserviceorder)
    if (!order) throw new Refusal(404, 'Ordem de serviço não encontrada.')
    state.tables.put('serviceorder', String(order.idserviceorder), { ...order, reservedby: null })
    return {}
  },
}
