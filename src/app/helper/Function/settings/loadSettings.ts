import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { setAppFullScreen } from '@/helper/Function/appWindow'
import { readLocalFile } from '@/helper/Function/localFiles'
import { reportError } from '@/helper/Function/report/reportError'
import type { StoredSettings } from '@/type/HelperSettings'
import { getLocalSettings, parseStoredSettings } from './getLocalSettings'
import { changeSettings, isRegistered, MIRROR_FILE } from './saveSettings'
import { resetSynchronizationMarkers } from './synchronizationMarkers'

async function recoverSettings(): Promise<StoredSettings | null> {
  try {
    const mirrored = parseStoredSettings(await readLocalFile(MIRROR_FILE))
    if (!isRegistered(mirrored)) return null
    // The local database may be as lost as the settings were: every table is downloaded again.
    return { ...mirrored, synchronization: { ...mirrored.synchronization, ...resetSynchronizationMarkers() } }
  } catch (error) {
    console.error('Não foi possível recuperar as configurações do arquivo temporário:', error)
    return null
  }
}

/** Where earlier versions kept `cashier.autoPrintOnClose`. */
function readOldAutoPrint(): { autoPrintOnClose?: boolean } {
  const text = storage.getItem('cashierClose_autoPrintEnabled')
  return text === null ? {} : { autoPrintOnClose: text !== 'false' }
}

/** What every start changes in the stored settings. */
function prepareForStart(stored: StoredSettings): StoredSettings {
  const serialNumber = stored.server?.serialNumber || storage.getItem('device-uuid')
  return {
    ...stored,
    system: { ...stored.system, loaded: true },
    ...(stored.system?.initialized && serialNumber && { server: { ...stored.server, serialNumber } }),
    cashier: { ...readOldAutoPrint(), ...stored.cashier },
    // `sharedAutonumber` and `withdrawalPasswordEnabled` count only once the Portal has told them in this run. Without
    // `settingsEtag` it sends its settings even if they are unchanged.
    presale: { ...stored.presale, sharedAutonumber: null },
    printer: { ...stored.printer, withdrawalPasswordEnabled: null },
    synchronization: { ...stored.synchronization, settingsEtag: null },
  }
}

/** Reads the settings at start; a terminal that lost its storage gets them back from their copy. */
export function loadSettings(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const stored = getLocalSettings()
    const recovered = stored.system?.initialized === true ? null : await recoverSettings()
    dispatch(changeSettings(prepareForStart(recovered ?? stored)))
    if (recovered) {
      reportError(
        'medium',
        'terminal-settings',
        'Configurações do terminal recuperadas do arquivo local após perda do armazenamento do navegador.',
      )
    }
    const { fullScreen, applicationZoom } = getState().HelperSettings.general
    setAppFullScreen(fullScreen)
    document.body.style.zoom = String(applicationZoom ?? 1)
  }
}
