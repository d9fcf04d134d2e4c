/*
 * Adds three more devices under the given contract, beside the one that store.ts puts in itself.
 * Each row goes into the state's tables under its iddevice, and settings, where there are any, are
 * uploaded separately under the same key.
 */
import type { PortalState } from '../PortalState'

const SETTINGS_OF_SECOND_CHECKOUT = {
  general: { theme: 'highContrast', terminalNumber: 2, terminalNickname: 'Caixa 2', sceneAfterLogin: '/Sale' },
  printer: { connection: 'network', address: '192.168.0.50', columns: '38' },
  hotkey: { EDIT_PRODUCT: 69 },
}

const OTHER_TERMINALS = [
  { iddevice: 'caixa-2', reference: '1', nickname: 'Caixa 2', settings: SETTINGS_OF_SECOND_CHECKOUT },
  {
    iddevice: 'caixa-da-filial',
    reference: '2',
    storename: 'Mercado Modelo Filial',
    nickname: 'Caixa 1',
    settings: { general: { terminalNumber: 1, terminalNickname: 'Caixa 1' } },
  },
  { iddevice: 'caixa-novo', reference: '3', storename: '', nickname: 'Caixa novo' },
]

/** Terminals of the contract to copy settings from. They hold no number and no series: all are free to register. */
export function addOtherTerminals(state: PortalState, idcontract: string): void {
  // Settings are split off so that the device row holds just the device's own fields.
  for (const { settings, ...device } of OTHER_TERMINALS) {
    state.tables.put('device', device.iddevice, { ...device, idcontract, creation: '2025-01-02 11:00:00' })
    // 'caixa-novo' has none, so it gets a row but no upload.
    if (settings) state.settings.upload(device.iddevice, settings)
  }
}
