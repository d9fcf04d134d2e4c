import { DEFAULT_SETTINGS, type HelperSettings, type SettingsKey } from '@/type/HelperSettings'
import {
  SALEMODEL_CATEGORIZED,
  SALEMODEL_PRESALECOLLECTOR,
  SALEMODEL_SELFCHECKOUT,
  SALEMODEL_TRADITIONAL,
  type SaleModel,
} from '@/type/sale'
import { readSetting } from './readSetting'

type Condition = (settings: HelperSettings) => unknown

const sells =
  (...models: SaleModel[]): Condition =>
  ({ general }) =>
    models.includes(general.saleModel)
const isSelfCheckout = sells(SALEMODEL_SELFCHECKOUT)
const isCounter = sells(SALEMODEL_TRADITIONAL, SALEMODEL_CATEGORIZED)
const hasSellers: Condition = ({ general }) => general.activeSellerControl
const hasPreSales: Condition = ({ presale }) => presale.active
const asksPreSaleSeller: Condition = settings => hasPreSales(settings) && hasSellers(settings)
const isPrinting: Condition = ({ printer }) => printer.active
/** A screen shows the coupon alone, and no ticket beside it. */
const printsTickets: Condition = ({ printer }) => printer.active && printer.model !== 'screen'
const isFiscal: Condition = ({ fiscal }) => fiscal.active
const hasPixKey: Condition = ({ store }) => store.pixKey

/**
 * What a setting needs to count. The back office may withdraw a feature, or another sale model be chosen: the boxes that
 * belong to it then leave the settings scene, and nobody could untick them.
 */
const COUNTS_WHILE: { readonly [Key in SettingsKey]?: Condition } = {
  'general.userSellerIsRequired': hasSellers,
  'general.askUserSellerOnStartSale': hasSellers,
  'general.selectProductBySequential': sells(SALEMODEL_TRADITIONAL),
  'general.showOnlyCatalogProducts': sells(SALEMODEL_SELFCHECKOUT, SALEMODEL_PRESALECOLLECTOR),
  // A guest who pays alone has had no service, and could not refuse to pay for it.
  'general.autoAplly10Percent': settings => !isSelfCheckout(settings),
  'general.askForProductNote': sells(SALEMODEL_TRADITIONAL, SALEMODEL_CATEGORIZED, SALEMODEL_PRESALECOLLECTOR),
  'pricelist.askPriceListEverySale': settings => settings.pricelist.active && isCounter(settings),

  // Where no document goes to the tax office, nobody chooses between coupon and invoice.
  'fiscal.transmit55WhenCnpj': isFiscal,
  'fiscal.nfeForCpfMode': isFiscal,
  'fiscal.nfeForCnpjMode': isFiscal,
  'cashier.active': ({ cashier }) => cashier.activePortal,
  'waitsale.active': ({ waitsale }) => waitsale.activePortal,
  'stock.showStockOnProductConsult': ({ stock }) => stock.active,
  'saleReturn.enableCashReturn': ({ saleReturn }) => saleReturn.active,
  'covenant.enableOnSelfCheckout': ({ covenant }) => covenant.active,
  'covenant.printCustomerAddressOnSale': ({ covenant }) => covenant.active,
  'tef.usePixKeyWhenOffline': hasPixKey,
  'tef.forcePixKeyPayment': hasPixKey,
  'printer.askBeforePrinting': isPrinting,
  'printer.printWithdrawVia': printsTickets,
  'printer.printExchangeCoupon': printsTickets,

  'budget.startOperation': settings => !isSelfCheckout(settings),
  // A counter has no box to untick it, but a setting to begin each sale as a sale: that one wins.
  'budget.keepOnlyBudgetWorking': settings =>
    settings.budget.active && (isSelfCheckout(settings) || settings.budget.startOperation !== 'sale'),

  'presale.keepOnlyPreSaleWorking': settings => hasPreSales(settings) && isCounter(settings),
  'presale.askUserSeller': asksPreSaleSeller,
  'presale.askUserSellerEveryOpening': asksPreSaleSeller,
  'presale.requireSellerPassword': asksPreSaleSeller,
  'presale.filterListByDevice': hasPreSales,
  'presale.generatePreSaleOnFinalizeSale': hasPreSales,
  'presale.askConsumptionTypeOnSelfCheckout': hasPreSales,
  'presale.askPriorityType': hasPreSales,
}

/** What counts instead, where the default would still leave a choice: no guest could turn a quotation into a purchase. */
const COUNTS_INSTEAD: { readonly [Key in SettingsKey]?: unknown } = { 'budget.startOperation': 'sale' }

/** The settings as they were chosen, with the default in place of each that does not count now. */
export function getSettingsInForce(chosen: HelperSettings): HelperSettings {
  const inForce: Record<string, object | null | undefined> = { ...chosen }
  for (const [key, counts] of Object.entries(COUNTS_WHILE)) {
    const [section = '', name = ''] = key.split('.')
    const fallback = COUNTS_INSTEAD[key as SettingsKey] ?? readSetting(DEFAULT_SETTINGS, key as SettingsKey)
    // A section in which nothing changes stays the same object, so that nothing that shows it is drawn again.
    if (counts(chosen) || readSetting(chosen, key as SettingsKey) === fallback) continue
    inForce[section] = { ...inForce[section], [name]: fallback }
  }
  return inForce as unknown as HelperSettings
}
