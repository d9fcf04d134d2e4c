/** What the administrative menu offers, and when. */

import { navigateTo } from '@/core/history'
import type { ListOption } from '@/core/kit/OptionList'
import type { AppDispatch, AppState, AppThunk } from '@/core/store'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { noteUnsentSettingsKeys } from '@/helper/Function/settings/uploadSettings'
import { escapeHtml, withArticle } from '@/helper/Function/text'
import { startDocumentCancellation } from '@/sale/engine/document/startDocumentCancellation'
import {
  askToRecoverCancelledSale,
  askToReprintDocument,
  searchDocumentToReload,
} from '@/sale/input/statusKeys/commonCommands'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  CARD_FUNCTION_BALANCE_INQUIRY,
  CARD_FUNCTION_INVOICE_PAYMENT,
  isCardFunctionAvailable,
  openTefMenu,
  runCardOperation,
} from '@/tef/cardOperations'
import {
  SALEMODEL_CATALOG,
  SALEMODEL_PRICECHECKER,
  SALEMODEL_SELFCHECKOUT,
  SALEMODEL_SELFSERVICESCALE,
  STATUS_SEARCHING_DOCUMENT_KITCHEN,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION,
  STATUS_WAITING_SALE_DISCOUNT,
} from '@/type/sale'

/**
 * Sale models that have their own label for the last entry. A model listed here also counts as
 * never being before a sale, so the entries that depend on `isBeforeSale` stay hidden for it, and
 * so does the discount on an item. For other models the lookup gives undefined and the last entry
 * reads "Voltar para vendas".
 */
const WAYS_BACK: Record<string, string | undefined> = {
  [SALEMODEL_PRICECHECKER]: 'Busca preço',
  [SALEMODEL_SELFSERVICESCALE]: 'Balança self-service',
}

export function closeAdminMenu(): AppThunk<Promise<void>> {
  return updateSaleReducer({ showingAdminMenu: false })
}

/**
 * Builds the whole list anew from the state it is given. Entries that do not apply are still in
 * it, marked `hidden`, so whoever shows the list has to heed that flag. The last two have no
 * `hidden`, which leaves a way out in every state.
 */
export function listAdminMenuOptions(state: AppState, dispatch: AppDispatch): ListOption[] {
  const { SceneSale: sale, HelperSettings: settings } = state
  const { general, presale } = settings
  const wayBack = WAYS_BACK[general.saleModel]
  const isBeforeSale = !sale.saleInitialized && !wayBack
  // True at a self-checkout whose open sale waits for a payment method and has no payment yet. It
  // trades one discount for the other: while it holds, the sale can be discounted but not an item.
  // After the first payment the list is no longer empty, so this turns false and the item discount
  // shows again.
  const isPayingAlone =
    general.saleModel === SALEMODEL_SELFCHECKOUT &&
    sale.saleStatus === STATUS_WAITING_PAYMENT_METHOD &&
    sale.saleInitialized &&
    sale.paymentList.length === 0
  // Wraps an entry's action so that the menu is told to close before the action is dispatched. The
  // closing is not awaited. `act` runs on the click and not while the list is built, so merely
  // listing the options starts nothing.
  const closeAnd = (act: () => AppThunk<unknown>) => () => {
    dispatch(closeAdminMenu())
    dispatch(act())
  }

  return [
    {
      text: `Alterar ${escapeHtml(presale.term)}`,
      icon: 'pen',
      hidden: general.saleModel !== SALEMODEL_CATALOG || !presale.activePlaceControl,
      onClick: closeAnd(askFixedPresale),
    },
    {
      text: 'Reimprimir cupom',
      icon: 'print',
      hidden: !isBeforeSale || !settings.printer.active,
      onClick: closeAnd(() => askToReprintDocument()),
    },
    {
      text: 'Enviar ao preparo',
      icon: 'utensils',
      hidden: !isBeforeSale,
      onClick: closeAnd(() => askToReprintDocument(STATUS_SEARCHING_DOCUMENT_KITCHEN)),
    },
    {
      text: 'Localizar última venda',
      icon: 'search',
      hidden: !isBeforeSale || !general.enableLocateLastSale,
      onClick: closeAnd(searchDocumentToReload),
    },
    {
      text: 'Recuperar venda cancelada',
      icon: 'history',
      hidden: !isBeforeSale || !general.enableRecoverCancelledSale,
      onClick: closeAnd(askToRecoverCancelledSale),
    },
    {
      text: 'Abrir menu do TEF',
      icon: 'credit-card',
      hidden: !isBeforeSale || !settings.tef.active,
      onClick: closeAnd(openTefMenu),
    },
    {
      text: 'Pagar fatura do cartão',
      icon: 'file-invoice-dollar',
      hidden: !isBeforeSale || !isCardFunctionAvailable(settings, CARD_FUNCTION_INVOICE_PAYMENT),
      onClick: closeAnd(() => runCardOperation(CARD_FUNCTION_INVOICE_PAYMENT)),
    },
    {
      text: 'Consultar saldo do cartão',
      icon: 'search-dollar',
      hidden: !isBeforeSale || !isCardFunctionAvailable(settings, CARD_FUNCTION_BALANCE_INQUIRY),
      onClick: closeAnd(() => runCardOperation(CARD_FUNCTION_BALANCE_INQUIRY)),
    },
    {
      text: 'Cancelar venda',
      icon: 'ban',
      color: 'danger',
      hidden: !isBeforeSale,
      onClick: closeAnd(startDocumentCancellation),
    },
    {
      text: 'Desconto na venda',
      icon: 'percent',
      hidden: !isPayingAlone,
      onClick: closeAnd(() =>
        updateSaleReducer({ saleStatus: STATUS_WAITING_SALE_DISCOUNT, typeOfValueEntered: 'value' }),
      ),
    },
    {
      text: 'Desconto no item',
      icon: 'percent',
      hidden: !sale.saleInitialized || wayBack !== undefined || isPayingAlone,
      onClick: closeAnd(() =>
        updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION, typeOfValueEntered: 'value' }),
      ),
    },
    {
      text: 'Menu inicial',
      icon: 'home',
      color: 'warning',
      separatorBefore: true,
      onClick: closeAnd(() => () => navigateTo('/Home')),
    },
    {
      text: wayBack ?? 'Voltar para vendas',
      icon: 'undo',
      color: 'warning',
      // Closing is all this entry does, so it needs no `closeAnd`.
      onClick: () => dispatch(closeAdminMenu()),
    },
  ]
}

/** The table at which a catalogue stands; without a number its guests say where they sit. */
function askFixedPresale(): AppThunk {
  // Reads the term when the question is asked, not when the menu was listed.
  return (dispatch, getState) => {
    const { term } = getState().HelperSettings.presale
    dispatch(
      valueGetterShow({
        title: `Informe ${withArticle(term)}`,
        autoClose: true,
        // An entry of 0 clears the table: it is stored as null, while 12 is stored as the text
        // "12".
        onConfirm: (number: number) => {
          // This path names the same setting that the next line saves, so the two have to be
          // renamed together. It is noted before the saving starts.
          noteUnsentSettingsKeys(['presale.fixedPresaleIdentificator'])
          return dispatch(saveSettings({ presale: { fixedPresaleIdentificator: number ? String(number) : null } }))
        },
      }),
    )
  }
}
