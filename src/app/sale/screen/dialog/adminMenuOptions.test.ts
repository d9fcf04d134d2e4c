// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { createAppStore } from '@/core/store'
import { synchronizeSettings } from '@/sync/download/synchronizeSettings'
import { openTestTerminal } from '@/sync/openTestTerminal'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { listAdminMenuOptions } from './adminMenuOptions'

const BEGUN = { saleInitialized: true }
/**
 * The offers are the visible texts in the order of the menu, without Menu inicial, which the test
 * adds itself.
 */
const CASES: { name: string; saleModel: is.SaleModel; sale?: Partial<SceneSaleState>; offers: string[] }[] = [
  {
    name: 'before a sale everything about earlier ones',
    saleModel: is.SALEMODEL_TRADITIONAL,
    offers: ['Reimprimir cupom', 'Enviar ao preparo', 'Localizar última venda', 'Cancelar venda', 'Voltar para vendas'],
  },
  {
    name: 'during a sale only its discount',
    saleModel: is.SALEMODEL_TRADITIONAL,
    sale: BEGUN,
    offers: ['Desconto no item', 'Voltar para vendas'],
  },
  {
    name: 'at a self-checkout that waits for its first payment a discount on the sale',
    saleModel: is.SALEMODEL_SELFCHECKOUT,
    sale: { ...BEGUN, saleStatus: is.STATUS_WAITING_PAYMENT_METHOD },
    offers: ['Desconto na venda', 'Voltar para vendas'],
  },
  { name: 'at a price checker only the ways out', saleModel: is.SALEMODEL_PRICECHECKER, offers: ['Busca preço'] },
  {
    name: 'at a catalogue its table',
    saleModel: is.SALEMODEL_CATALOG,
    sale: BEGUN,
    offers: ['Alterar Mesa', 'Desconto no item', 'Voltar para vendas'],
  },
]

for (const { name, saleModel, sale, offers } of CASES) {
  test(`the administrative menu offers ${name}`, () => {
    const store = createAppStore([])
    const state = store.getState()
    const { general, printer, presale } = state.HelperSettings
    // The state is put together for this call and does not enter the store. Its settings are the
    // same in all cases apart from the sale model, so a difference in the offers comes from that
    // model or from the sale.
    const options = listAdminMenuOptions(
      {
        ...state,
        SceneSale: { ...state.SceneSale, ...sale },
        HelperSettings: {
          ...state.HelperSettings,
          general: { ...general, saleModel, enableLocateLastSale: true },
          printer: { ...printer, active: true },
          presale: { ...presale, term: 'Mesa', activePlaceControl: true },
        },
      },
      store.dispatch,
    )
    // The list also holds options that do not apply, marked as hidden; they have to go before the
    // texts are compared.
    const shown = options.filter(({ hidden }) => !hidden).map(({ text }) => text)
    // Menu inicial is expected just before the last offer: Busca preço alone becomes Menu inicial,
    // Busca preço.
    expect(shown).toEqual([...offers.slice(0, -1), 'Menu inicial', ...offers.slice(-1)])
  })
}

// A typed 0 takes the fixed table away, so null is expected and not the text 0.
test.each([
  { typed: 15, table: '15' },
  { typed: 0, table: null },
])('a tablet that moves to table $table stays there after a synchronization', async ({ typed, table }) => {
  const { portal, dispatch, getState } = await openTestTerminal({
    settings: { general: { saleModel: is.SALEMODEL_CATALOG }, presale: { fixedPresaleIdentificator: '21' } },
  })
  onTestFinished(() => portal.close())
  // The portal holds table 21 as well, so a synchronization that only read the settings would
  // bring 21 back over the choice made on the tablet.
  await portal.settings({ presale: { fixedPresaleIdentificator: '21' } })
  listAdminMenuOptions(getState(), dispatch)[0]?.onClick()
  // Answers the question that the first option has opened, with the number and its text, as if it
  // had been typed.
  getState().HelperValueGetter.onConfirm?.(typed, String(typed))
  // One round is not enough: a table that was not sent would be noticed only when the settings are
  // read again.
  for (const _pass of ['sends it', 'reads it']) await dispatch(synchronizeSettings())
  expect(getState().HelperSettings.presale.fixedPresaleIdentificator).toBe(table)
})
