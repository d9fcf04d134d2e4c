import type { PortalState } from '../PortalState'

/** What the installer types to register a terminal of the demo store. */
export const DEMO_REGISTRATION = { cnpj: '11.222.333/0001-81', token: '1234-5678-9012' }

/** A terminal that the demo store knows from the start, for tests that skip the registration. */
export const DEMO_DEVICE = { idcontract: 'contrato-demo', iddevice: 'caixa-demo' }

export function fillDemoStore(state: PortalState, _options: { products?: number }): void {
  state.tables.put('device', DEMO_DEVICE.iddevice, DEMO_DEVICE)
}
