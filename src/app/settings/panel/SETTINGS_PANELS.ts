/*
 * Fixes which settings panels there are and the order they come in, and works out the title of a
 * panel. The array holds the panel objects themselves, so a new panel joins the list only once it
 * is imported and placed here. The title takes the stored settings as well as the panel, because
 * it can depend on a value in them.
 */
import { capitalize } from '@/helper/Function/text'
import type { SettingsPanel } from '@/settings/field/fields'
import type { StoredSettings } from '@/type/HelperSettings'
import { BalanceSettingsPanel } from './BalanceSettingsPanel'
import { BudgetSettingsPanel } from './BudgetSettingsPanel'
import { CashierSettingsPanel } from './CashierSettingsPanel'
import { CovenantSettingsPanel } from './CovenantSettingsPanel'
import { FiscalSettingsPanel } from './FiscalSettingsPanel'
import { Food99SettingsPanel } from './Food99SettingsPanel'
import { GeneralSettingsPanel } from './GeneralSettingsPanel'
import { IFoodSettingsPanel } from './IFoodSettingsPanel'
import { PresaleSettingsPanel } from './PresaleSettingsPanel'
import { PriceCheckerTerminalSettingsPanel } from './PriceCheckerTerminalSettingsPanel'
import { PrinterSettingsPanel } from './PrinterSettingsPanel'
import { SaleReturnSettingsPanel } from './SaleReturnSettingsPanel'
import { SoundSettingsPanel } from './SoundSettingsPanel'
import { StockSettingsPanel } from './StockSettingsPanel'
import { SynchronizationSettingsPanel } from './SynchronizationSettingsPanel'
import { TefSettingsPanel } from './TefSettingsPanel'
import { WaitsaleSettingsPanel } from './WaitsaleSettingsPanel'

/** The panels, in the order of the page. */
export const SETTINGS_PANELS: readonly SettingsPanel[] = [
  GeneralSettingsPanel,
  SynchronizationSettingsPanel,
  SoundSettingsPanel,
  PrinterSettingsPanel,
  BalanceSettingsPanel,
  CashierSettingsPanel,
  CovenantSettingsPanel,
  WaitsaleSettingsPanel,
  PresaleSettingsPanel,
  PriceCheckerTerminalSettingsPanel,
  BudgetSettingsPanel,
  SaleReturnSettingsPanel,
  StockSettingsPanel,
  FiscalSettingsPanel,
  TefSettingsPanel,
  IFoodSettingsPanel,
  Food99SettingsPanel,
]

/** The presale panel goes by the store's own word for a presale. */
export function getSettingsPanelTitle({ key, title }: SettingsPanel, { presale }: StoredSettings): string {
  // The optional chaining covers settings that have no presale section, and a missing or otherwise
  // falsy term falls back to the panel's own title. With the key 'presale' and the term 'comanda'
  // the result is capitalize('comanda'); with another key it is title, whatever the term is.
  return key === 'presale' && presale?.term ? capitalize(String(presale.term)) : title
}
