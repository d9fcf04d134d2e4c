import type { HelperSettings, SettingsPatch, SettingsSection, StoredSettings } from '@/type/HelperSettings'

/** The sections that a patch changes key by key. Every other one it replaces whole, even with null. */
export const MERGED_SECTIONS = [
  'system',
  'general',
  'sound',
  'server',
  'store',
  'stock',
  'screenSaver',
  'fiscal',
  'developer',
  'pricelist',
  'pizza',
  'budget',
  'cashier',
  'covenant',
  'catalog',
  'delivery',
  'presale',
  'priceCheckerTerminal',
  'printer',
  'balance',
  'securityBalance',
  'saleReturn',
  'serviceOrder',
  'customerOrder',
  'waitsale',
  'tef',
  'ifood',
  'food99',
  'scanntech',
  'vip',
  'mercadopago',
  'hotkey',
  'hotkeyHidden',
  'synchronization',
  'nfce',
  'nfe',
] as const satisfies readonly SettingsSection[]

/** New settings: the current ones with the patch over them. */
export function mergeSettings<Settings extends HelperSettings | StoredSettings>(
  current: Settings,
  patch: SettingsPatch | StoredSettings,
): Settings {
  const before: Partial<Record<SettingsSection, object | null>> = current
  const changes: Partial<Record<SettingsSection, object | null>> = patch
  // A section that the patch leaves out stays the same object, so that nothing that shows it is drawn again.
  const merged = MERGED_SECTIONS.map(section => [
    section,
    (!changes[section] && before[section]) || { ...before[section], ...changes[section] },
  ])
  return { ...current, ...patch, ...Object.fromEntries(merged) }
}
