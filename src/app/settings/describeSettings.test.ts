/*
 * Checks which panels and fields the settings page offers, for each sale model, platform, stored
 * value and search. The tests build a context by hand, without a store or a screen, and flatten
 * the described panels into keys, labels or titles to compare. Most start from the defaults with
 * every switch turned one way, so that fields depending on a switch come into view.
 */
import { expect, test } from 'vitest'
import { SceneSettings } from '@/core/slices/SceneSettings'
import { getPriceCheckerTerminalState } from '@/device/server/priceChecker/PriceCheckerTerminalState'
import { mergeSettings } from '@/helper/Function/settings/mergeSettings'
import type { PanelContext } from '@/settings/field/PanelContext'
import { DEFAULT_SETTINGS, type SettingsKey, type StoredSettings } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { describeSettings } from './describeSettings'
import { withAllSections } from './workingCopy'

const MODELS = [
  is.SALEMODEL_TRADITIONAL,
  is.SALEMODEL_CATEGORIZED,
  is.SALEMODEL_SELFCHECKOUT,
  is.SALEMODEL_PRESALECOLLECTOR,
  is.SALEMODEL_CATALOG,
  is.SALEMODEL_PRICECHECKER,
  is.SALEMODEL_SELFSERVICESCALE,
] as const
const ANDROID = { isDesktop: false, isAndroid: true }
/**
 * A desktop, an Android device, and a third that is neither, since the context's own default for
 * Android is false.
 */
const PLATFORMS = [{ isDesktop: true }, ANDROID, { isDesktop: false }]

/**
 * The settings get all their sections, while the list of sections names only those that were
 * passed in. That difference is what the test with a lone general section relies on. The machine's
 * fields come last and win.
 */
function contextWith(values: StoredSettings, machine: Partial<PanelContext> = {}): PanelContext {
  return {
    settings: withAllSections(values),
    sections: Object.keys(values),
    isDesktop: true,
    isAndroid: false,
    scene: SceneSettings.initialState,
    systemPrinters: [],
    ipAddress: null,
    priceChecker: getPriceCheckerTerminalState(),
    version: '1.0.0',
    ...machine,
  }
}

/** The defaults with every switch on, or off. */
function switched(isOn: boolean, saleModel: is.SaleModel, patch: StoredSettings = {}): StoredSettings {
  // The trip through JSON makes a deep copy, so the shared defaults stay as they are, and the
  // reviver reaches switches at any depth.
  const flipped = JSON.parse(JSON.stringify(DEFAULT_SETTINGS), (_, value) =>
    typeof value === 'boolean' ? isOn : value,
  )
  // The patch is merged last, so a test can set a value against both the switches and the model.
  return mergeSettings(mergeSettings(flipped as StoredSettings, { general: { saleModel } }), patch)
}

function fieldsOf(context: PanelContext, search = '', panelKey?: string) {
  return describeSettings(context, search)
    .panels.filter(panel => !panelKey || panel.key === panelKey)
    .flatMap(panel => panel.cards.flatMap(card => card.groups.flatMap(group => group.fields)))
}
/**
 * A field without a setting of its own is listed by its label.
 */
const keysOf = (...call: Parameters<typeof fieldsOf>) =>
  fieldsOf(...call).map(({ field, label }) => ('key' in field ? field.key : label))
const fieldOf = (context: PanelContext, key: SettingsKey) =>
  fieldsOf(context).find(({ field }) => 'key' in field && field.key === key)
const menuOf = (context: PanelContext, search = '') =>
  describeSettings(context, search).panels.map(panel => panel.title)

const counter = contextWith(switched(true, is.SALEMODEL_TRADITIONAL))

test('no model on no platform shows a setting twice, and on the desktop every default is on offer', () => {
  for (const model of MODELS)
    for (const platform of PLATFORMS)
      for (const isOn of [true, false]) {
        const stored = fieldsOf(contextWith(switched(isOn, model), platform)).flatMap(shown =>
          'key' in shown.field ? [{ ...shown, key: shown.field.key }] : [],
        )
        // Fields without a key were dropped above, so a smaller set can only mean that a key came
        // up twice.
        expect(new Set(stored.map(({ key }) => key)).size).toBe(stored.length)
        if (!platform.isDesktop) continue
        for (const { field, key, value, options } of stored) {
          // Ports are left out, and so is the sale model when all switches are off: their value
          // need not be among the options.
          if (field.kind !== 'select' || key.endsWith('.port') || (key === 'general.saleModel' && !isOn)) continue
          // Both sides are compared as text, with a missing value as the empty one. The key is
          // passed along to name the setting when this fails.
          expect(
            options.map(option => String(option.value)),
            key,
          ).toContain(String(value ?? ''))
        }
      }
})

test('a working copy with nothing but its general section draws the two panels that need no other', () => {
  expect(menuOf(contextWith({ general: {} }))).toEqual(['Geral', '99Food'])
})

test.each([
  [is.SALEMODEL_PRICECHECKER, 'general synchronization sound balance priceCheckerTerminal fiscal'],
  [
    is.SALEMODEL_PRESALECOLLECTOR,
    'general synchronization sound printer balance waitsale presale priceCheckerTerminal stock fiscal ifood food99',
  ],
  [
    is.SALEMODEL_SELFCHECKOUT,
    'general synchronization sound printer balance cashier covenant waitsale presale priceCheckerTerminal budget stock fiscal tef ifood food99',
  ],
] as const)('the panels of %s', (model, keys) => {
  // The keys are compared as a list, so the order of the panels counts as well.
  expect(describeSettings(contextWith(switched(true, model))).panels.map(panel => panel.key)).toEqual(keys.split(' '))
})

test('the words of a search must meet in one field; options count', () => {
  // Upper or lower case and extra spaces between the words make no difference.
  expect(keysOf(counter, 'CPF   Venda')).toEqual([
    'general.autoAskCustumerCpfCnpj',
    'general.askCustomerCpfCnpjOnStartSale',
    'general.forceCustomerCpfCnpjOnSale',
    'general.copyCustomerCpfCnpjToSaleOnPayment',
    'fiscal.nfeOnDemandButton',
    'fiscal.nfeForCpfMode',
    'fiscal.nfeOnSaleReturnMode',
  ])
  expect(keysOf(counter, 'escuro')).toEqual(['general.theme'])
  // Typed without its cedilla, the word still finds the field.
  expect(keysOf(counter, 'dos reforcos no')).toEqual(['cashier.printDetailedReinforcement'])
  // One word that fits nowhere is enough to empty the result.
  expect(menuOf(counter, 'cpf xyz')).toEqual([])
  expect(menuOf(counter, '<b>')).toEqual([])
  // Blank text gives the same result as no search, down to the flag that says whether one is
  // running.
  expect(describeSettings(counter, '   ')).toEqual(describeSettings(counter))
})

test('a panel found by its title stays whole', () => {
  // The title brings in every field of its panel, whereas the fiscal panel adds only the one field
  // that matches by itself.
  expect(keysOf(counter, 'sincronizacao')).toEqual([
    ...keysOf(counter, '', 'synchronization'),
    'fiscal.transmitSalesInContingency',
  ])
  expect(keysOf(counter, 'comanda', 'presale')).toEqual(keysOf(counter, '', 'presale'))
})

test('what was typed is found, unless it is a secret', () => {
  const typed = {
    tef: { model: 'sitef', sitefToken: 'zq-token' },
    printer: { connection: 'network', address: 'zq-printer' },
  } as const
  const context = contextWith(switched(true, is.SALEMODEL_TRADITIONAL, typed), ANDROID)
  expect(fieldOf(context, 'tef.sitefToken')?.value).toBe('zq-token')
  // Both typed values begin alike, so a search that looked into the token would list its key here
  // too. The line above makes sure that the field is really on offer.
  expect(keysOf(context, 'zq-')).toEqual(['printer.address'])
})

test("the store's word for a presale sets the gender, and is never markup", () => {
  // The feminine "nova" follows the default word "comanda"; "pedido" below takes the masculine
  // "autonumerado".
  expect(fieldOf(counter, 'presale.askUserSeller')?.label).toBe('Perguntar o vendedor ao iniciar uma nova comanda.')
  const context = contextWith(switched(true, is.SALEMODEL_TRADITIONAL, { presale: { term: '<i>pedido' } }))
  // The label holds the term with its angle brackets escaped, so the tag stays plain text where a
  // label is drawn as markup.
  expect(fieldOf(context, 'presale.generatePreSaleOnFinalizeSale')?.label).toBe(
    'Gerar &lt;i&gt;pedido autonumerado ao finalizar uma venda.',
  )
})

test('a price checker has the label layout but no scale, whatever is stored', () => {
  expect(keysOf(contextWith(switched(true, is.SALEMODEL_PRICECHECKER)), '', 'balance')).toEqual([
    'balance.parseLabel',
    'Composição do código de barras',
    'balance.preferEanOverPlu',
    'balance.warnDuplicateLabel',
  ])
})

// Stored values that are missing, unknown or of another type still give the control something it
// can show. An unknown theme falls back to light, the text 2 counts as on, and a zoom of 0.55 is
// shown as 55.
test.each([
  ['printer.highlightInvertedBackground', undefined, true],
  ['printer.compactCustomerData', undefined, false],
  ['printer.drawerPin', null, 'auto'],
  ['budget.startOperation', undefined, 'last'],
  ['cashier.printViasNumberForClosing', 3, false],
  ['cashier.printViasNumberForClosing', '2', true],
  ['general.theme', 'sepia', 'light'],
  ['general.applicationZoom', 0.55, 55],
] as const)('%s holding %s shows %s', (key, stored, shown) => {
  // A key is its section and its name with a dot between, and the patch is nested the same way.
  const [section = '', name = ''] = key.split('.')
  expect(
    fieldOf(contextWith(switched(true, is.SALEMODEL_TRADITIONAL, { [section]: { [name]: stored } })), key)?.value,
  ).toBe(shown)
})
