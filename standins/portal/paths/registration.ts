import { randomUUID } from 'node:crypto'
import { type Paths, Refusal } from '../answer'
import { DEMO_DEVICE, DEMO_REGISTRATION } from '../demo/store'
import { formatTime, type PortalState } from '../PortalState'
import type { Row } from '../tables'

export const registration: Paths = {
  'GET /store/references': (state, { fields }) => {
    checkAccess(fields)
    return { stores: state.tables.list('store') }
  },

  'POST /register/check': (state, { fields }) => {
    checkAccess(fields)
    const device = findDevice(state, fields)
    if (!device || device.serialnumber === fields.serialnumber) return { inuse: false }
    return { inuse: true, nickname: device.nickname, lastsale: device.lastsale ?? null }
  },

  // Whoever registers with a number in use takes the place of the other computer.
  'POST /register': (state, { fields }) => {
    checkAccess(fields)
    const known = findDevice(state, fields)
    const iddevice = known ? String(known.iddevice) : randomUUID()
    if (!known) reserveSeries(state, iddevice)
    state.tables.put('device', iddevice, {
      creation: formatTime(state.now()),
      ...known,
      iddevice,
      idcontract: DEMO_DEVICE.idcontract,
      reference: String(fields.reference ?? ''),
      number: Number(fields.cashiernumber),
      nickname: fields.nickname,
      serialnumber: fields.serialnumber,
    })
    const { cnpj, ie, socialName, fancyName } = state.settings.of(iddevice).settings.store ?? {}
    return {
      idcontract: DEMO_DEVICE.idcontract,
      iddevice,
      cnpj,
      ie,
      socialname: socialName,
      fancyname: fancyName,
      settings: state.settings.uploadOf(iddevice) ?? [],
    }
  },

  'GET /device/list': state => ({
    devices: state.tables
      .list('device')
      .filter(device => device.creation)
      .map(({ iddevice, reference, storename, nickname, creation }) => ({
        iddevice,
        idstore: reference,
        storename: storename ?? state.tables.get('store', reference)?.fancyname,
        nickname,
        creation,
      })),
  }),

  'GET /device': (state, { iddevice }) => {
    const uploaded = state.settings.uploadOf(iddevice)
    return { device: { settings: uploaded ? JSON.stringify(uploaded) : null } }
  },

  /** Gives a computer an identity of its own, when two go by the same. */
  'POST /device/renew-identity': (state, { fields, iddevice }) => {
    const renewed = randomUUID()
    const { serialnumber, terminalnumber } = fields
    const device = state.tables.get('device', iddevice)
    state.tables.put('device', renewed, { ...device, iddevice: renewed, serialnumber, number: Number(terminalnumber) })
    return { iddevice: renewed }
  },

  'GET /status': () => ({}),

  'GET /app-version': (state, { fields }) => ({
    ...state.tables.get('appversion', 'current'),
    current: fields.version,
  }),
}

function checkAccess({ cnpj, token }: Row): void {
  if (
    onlyDigits(cnpj) !== onlyDigits(DEMO_REGISTRATION.cnpj) ||
    onlyDigits(token) !== onlyDigits(DEMO_REGISTRATION.token)
  ) {
    throw new Refusal(401, 'CNPJ ou token de acesso inválido.')
  }
}

function findDevice(state: PortalState, { cashiernumber, reference }: Row): Row | undefined {
  return state.tables
    .list('device')
    .find(device => device.number === Number(cashiernumber) && device.reference === String(reference ?? ''))
}

/** Two terminals with one series would give the same fiscal numbers: the first takes 1, the next one 2. */
function reserveSeries(state: PortalState, iddevice: string): void {
  const registered = state.tables.list('device').filter(device => device.number !== undefined).length
  if (registered === 0) return
  const series = String(registered + 1)
  state.settings.patch({ fiscal: { documentSeries55: series, documentSeries65: series } }, iddevice)
}

function onlyDigits(value: unknown): string {
  return String(value ?? '').replace(/\D/g, '')
}
