import type { HelperSettings, SettingsPatch } from '@/type/HelperSettings'

/**
 * Decides, setting by setting, who wins: the Portal's settings object against the terminal's own. What is left out keeps
 * its local value.
 */
export function reconcileSettings(received: SettingsPatch, local: HelperSettings): SettingsPatch {
  const { ifood, food99, presale, printer, synchronization } = received
  return {
    ...received,
    fiscal: reconcileFiscal(received.fiscal ?? {}, local.fiscal),
    cashier: reconcileGrant(received.cashier ?? {}, local.cashier),
    waitsale: reconcileGrant(received.waitsale ?? {}, local.waitsale),
    ifood: ifood?.activePortal ? ifood : { ...ifood, active: false },
    food99: food99?.activePortal ? food99 : { ...food99, active: false },
    presale: {
      ...presale,
      sharedAutonumber: booleanOrNull(presale?.sharedAutonumber),
      // Nothing could be sold: each sale would begin with a comanda.
      ...(presale?.active === false && { keepOnlyPreSaleWorking: false }),
    },
    printer: { ...printer, withdrawalPasswordEnabled: booleanOrNull(printer?.withdrawalPasswordEnabled) },
    synchronization: keepSwitches(synchronization ?? {}),
  }
}

type SynchronizationSettings = Partial<HelperSettings['synchronization']>

const SWITCHES: readonly string[] = ['active', 'interval', 'blockSyncWhenOperating']

/**
 * The rest of the section says what this terminal has already downloaded. The Portal's copy is as old as the last upload:
 * after a lost database it would keep the catalogue from being loaded again.
 */
function keepSwitches(received: SynchronizationSettings): SynchronizationSettings {
  return Object.fromEntries(Object.entries(received).filter(([key]) => SWITCHES.includes(key)))
}

interface GrantedFeature {
  active?: boolean
  activePortal?: boolean
}

/** The Portal grants a feature and thereby switches it on, once; from then on the terminal decides, until it is withdrawn. */
function reconcileGrant<Section extends GrantedFeature>(received: Section, local: GrantedFeature): Section {
  const { active, ...section } = received
  const isGranted = Boolean(active)
  const isDecidedHere = isGranted && local.activePortal
  return { ...section, activePortal: isGranted, ...(!isDecidedHere && { active: isGranted }) } as Section
}

type FiscalSettings = Partial<HelperSettings['fiscal']>

const NUMBER_KEYS = ['nextDocumentNumber55', 'nextDocumentNumber65'] as const
const SERIES_KEYS = ['documentSeries55', 'documentSeries65'] as const

/** A missing series stays as it is here, and a fiscal number is never given twice, so next numbers only rise. */
function reconcileFiscal(received: FiscalSettings, local: FiscalSettings): FiscalSettings {
  const fiscal = { ...received }
  for (const key of SERIES_KEYS) {
    if (String(fiscal[key] ?? '').trim() === '') delete fiscal[key]
  }
  for (const key of NUMBER_KEYS) {
    const next = Number.parseInt(String(fiscal[key]), 10)
    const own = Number.parseInt(String(local[key]), 10)
    if (!next || own > next) delete fiscal[key]
  }
  return fiscal
}

function booleanOrNull(value: unknown): boolean | null {
  return typeof value === 'boolean' ? value : null
}
