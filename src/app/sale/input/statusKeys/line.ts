/** The questions about one line: its price, quantity and weight while it is entered, its discount, note and end later. */

import type { AppThunk } from '@/core/store'
import { valueGetterHide } from '@/core/valueGetter/valueGetter'
import { cancelScaleReading } from '@/device/scale/readScaleWeight'
import { getUnitDecimals, isManualFractionalProduct } from '@/helper/Function/product/units'
import { isPizzaItem, PIZZA_EDIT_REFUSED_MESSAGE } from '@/order/rules/isPizzaItem'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { isComboGroupingModel, isComboItem } from '@/payment/pricing/comboLines'
import { getOperatorDiscount } from '@/payment/pricing/keptDiscounts'
import { applyItemDiscount, cancelItemDiscountEntry } from '@/sale/engine/discount/itemDiscount'
import { applyItemSurcharge, cancelItemSurchargeEntry } from '@/sale/engine/discount/itemSurcharge'
import { selectNextLine, selectPreviousLine } from '@/sale/engine/line/selectLine'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { backToProductEntry, cancelSelectedItem, productCancellationText } from '@/sale/input/cancellations'
import { openGuardedConfirmation, runWithGrantedUser } from '@/sale/input/guardedConfirmation'
import type { KeyPress, KeyRule, StatusKeys } from '@/sale/input/keyPress'
import { FROM_SERVICE_ORDER, NO_COMBO_DISCOUNT, NO_COMBO_SURCHARGE, PRODUCT_NOT_FOUND } from '@/sale/input/refusals'
import { loseKeptKeys } from '@/sale/input/saleGate'
import { confirmProductPrice } from '@/sale/item/confirmProductPrice'
import { confirmProductQuantity } from '@/sale/item/confirmProductQuantity'
import { confirmProductWeight } from '@/sale/item/confirmProductWeight'
import { resetProduct } from '@/sale/item/resetProduct'
import { readProductWeightFromScale } from '@/sale/item/scaleReadings'
import { cancelTotalValueEntry, confirmTotalValueEntry } from '@/sale/item/totalValueEntry'
import { getFocusedSaleProduct } from '@/sale/state/getFocusedSaleProduct'
import { lineFields, setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import {
  STATUS_CANCELLING_PRODUCT,
  STATUS_CONFIRMING_PRODUCT_CANCELATION,
  STATUS_WAITING_FOR_BALANCE_READING,
  STATUS_WAITING_LABEL_WEIGHT_CHECK,
  STATUS_WAITING_PRODUCT,
  STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION,
  STATUS_WAITING_PRODUCT_DISCOUNT_VALUE,
  STATUS_WAITING_PRODUCT_NOTE,
  STATUS_WAITING_PRODUCT_NOTE_SELECTION,
  STATUS_WAITING_PRODUCT_PRICE,
  STATUS_WAITING_PRODUCT_QUANTITY,
  STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION,
  STATUS_WAITING_PRODUCT_SURCHARGE_VALUE,
  STATUS_WAITING_PRODUCT_TOTAL_VALUE,
  STATUS_WAITING_PRODUCT_WEIGHT,
} from '@/type/sale'
import {
  clearNumberRule,
  clearRule,
  confirmNumberRule,
  type FieldEntry,
  isDigit,
  type NumberEntry,
  readTypedNumber,
  toggleUnitRule,
  typeNumberRules,
  typeRule,
  withUnit,
} from './textEntry'

/**
 * Undefined when no product is in focus, which getUnitDecimals is then handed as it is.
 */
const focusedUnit = ({ sale }: KeyPress) => getFocusedSaleProduct(sale)?.unit
/** What is sold in fractions but never weighed is typed in centimetres or grams. */
const typesComma = ({ sale }: KeyPress) => !isManualFractionalProduct(getFocusedSaleProduct(sale) ?? {})

const PRICE: FieldEntry = { field: 'productPrice', prefix: () => 'R$ ' }
const TOTAL_VALUE: FieldEntry = { field: 'productTotalValue', prefix: () => 'R$ ' }
const QUANTITY: FieldEntry = {
  field: 'productQuantity',
  // Worked out per key press, because the product in focus changes while this entry stays the same
  // object.
  decimals: press => getUnitDecimals(focusedUnit(press)),
  typesComma,
}
const WEIGHT: FieldEntry = {
  field: 'productQuantity',
  // A unit without decimals gives 0, and `||` turns that into three: a weight typed as 1250 is
  // then 1,250. A unit with decimals of its own keeps them, so cable in metres still reads 3370 as
  // 33,70.
  decimals: press => getUnitDecimals(focusedUnit(press)) || 3,
  typesComma,
}
const DISCOUNT: NumberEntry = {
  prefix: withUnit('Desconto'),
  // Shows what the operator gave, which on a combo line is less than total_discount. The empty
  // object keeps this from failing when the selected line is gone.
  getCurrent: ({ sale }) => getOperatorDiscount(selectedLine(sale) ?? {}),
}
const SURCHARGE: NumberEntry = {
  prefix: withUnit('Acréscimo'),
  getCurrent: ({ sale }) => selectedLine(sale)?.total_surcharge ?? 0,
}

/**
 * In the two value statuses the refusal must be the first rule. Its `key` looks at the line and
 * not at the key pressed, so once the line is refused, CONFIRM, CANCEL and digits alike lead out
 * of the question before an amount can be applied to it. The refusal is worked out twice, once to
 * match and once for its message.
 */
export const LINE_KEYS: StatusKeys = {
  [STATUS_WAITING_PRODUCT_PRICE]: numberPrompt(PRICE, confirmProductPrice, resetProduct),
  [STATUS_WAITING_PRODUCT_QUANTITY]: numberPrompt(QUANTITY, confirmProductQuantity, resetProduct),
  [STATUS_WAITING_PRODUCT_TOTAL_VALUE]: numberPrompt(TOTAL_VALUE, confirmTotalValueEntry, cancelTotalValueEntry),
  [STATUS_WAITING_PRODUCT_WEIGHT]: numberPrompt(WEIGHT, confirmProductWeight, resetProduct, [
    { key: 'TOGGLE_WEIGHT_SOURCE', act: () => weighOnScale() },
  ]),
  [STATUS_WAITING_LABEL_WEIGHT_CHECK]: [{ key: 'CANCEL', act: () => leaveScale(resetProduct()) }],
  [STATUS_WAITING_FOR_BALANCE_READING]: [
    { key: 'CANCEL', act: () => leaveScale(resetProduct()) },
    {
      key: 'TOGGLE_WEIGHT_SOURCE',
      // Back to typing the weight of the same product; CANCEL above gives the product up instead.
      act: () => leaveScale(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT_WEIGHT })),
    },
  ],
  [STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION]: lineChoice(chooseLineForDiscount),
  [STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION]: lineChoice(chooseLineForSurcharge),
  [STATUS_WAITING_PRODUCT_DISCOUNT_VALUE]: [
    { key: press => refuseDiscount(press) !== null, act: press => leaveRefusedLine(refuseDiscount(press)) },
    { key: 'CONFIRM', act: press => applyItemDiscount(readTypedNumber(DISCOUNT, press)) },
    { key: 'CANCEL', act: () => cancelItemDiscountEntry() },
    toggleUnitRule(DISCOUNT),
    clearNumberRule(DISCOUNT),
    ...typeNumberRules(DISCOUNT),
  ],
  [STATUS_WAITING_PRODUCT_SURCHARGE_VALUE]: [
    { key: press => refuseSurcharge(press) !== null, act: press => leaveRefusedLine(refuseSurcharge(press)) },
    { key: 'CONFIRM', act: press => applyItemSurcharge(readTypedNumber(SURCHARGE, press)) },
    { key: 'CANCEL', act: () => cancelItemSurchargeEntry() },
    toggleUnitRule(SURCHARGE),
    clearNumberRule(SURCHARGE),
    ...typeNumberRules(SURCHARGE),
  ],
  [STATUS_WAITING_PRODUCT_NOTE_SELECTION]: [
    { key: 'CONFIRM', act: openNote },
    { key: 'CANCEL', act: leaveLineChoice },
    ...lineMoves(),
  ],
  [STATUS_CANCELLING_PRODUCT]: [
    { key: 'CANCEL', act: leaveLineChoice },
    clearRule(),
    { key: 'CONFIRM', act: confirmLineToCancel },
    ...lineMoves(),
    typeRule(isDigit),
  ],
  [STATUS_CONFIRMING_PRODUCT_CANCELATION]: [
    { key: 'CONFIRM', act: () => runWithGrantedUser(cancelSelectedItem) },
    { key: 'CANCEL', act: leaveLineChoice },
  ],
}

function numberPrompt(
  entry: FieldEntry,
  confirm: () => AppThunk<unknown>,
  cancel: () => AppThunk<unknown>,
  commands: readonly KeyRule[] = [],
): KeyRule[] {
  // The extra commands stand before the rules for typing, so that a key which is a command is not
  // taken for part of the number.
  return [
    confirmNumberRule(entry, confirm),
    { key: 'CANCEL', act: () => cancel() },
    ...commands,
    clearNumberRule(entry),
    ...typeNumberRules(entry),
  ]
}

function weighOnScale(): AppThunk<Promise<void>> {
  return dispatch => {
    dispatch(valueGetterHide())
    // The status changes before the reading starts, so that the keys to cancel it or to type the
    // weight instead are in force while it runs.
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_FOR_BALANCE_READING }))
    // The promise returned is that of the reading, so a caller that waits does so until the scale
    // is done.
    return dispatch(runSaleCommand(readProductWeightFromScale()))
  }
}

/**
 * The order matters: the reading is stopped first, then the kept keys are dropped, and then `next`
 * sets the new status. Otherwise a key pressed for the scale could act on the question that
 * follows. `next` is a thunk already built by the caller, but it does not run before it is
 * dispatched here.
 */
function leaveScale(next: AppThunk<unknown>): AppThunk {
  return dispatch => {
    cancelScaleReading()
    dispatch(loseKeptKeys())
    dispatch(next)
  }
}

/**
 * Moving the selection matters while the input line is empty: as soon as something is typed,
 * findMeantLine goes by that.
 */
function lineMoves(): KeyRule[] {
  return [
    { key: 'MOVE_DOWN', act: () => selectNextLine() },
    { key: 'MOVE_UP', act: () => selectPreviousLine() },
  ]
}

/**
 * Shared by discount and surcharge; `choose` gets the whole key press, since it needs the typed
 * text, the sale and the settings.
 */
function lineChoice(choose: (press: KeyPress) => AppThunk | undefined): KeyRule[] {
  return [
    { key: 'CONFIRM', act: choose },
    { key: 'CANCEL', act: leaveLineChoice },
    ...lineMoves(),
    clearRule(),
    typeRule(isDigit),
  ]
}

/**
 * The first CANCEL takes back what was typed, the next one leaves. With "12" on the line that
 * makes two presses, with an empty line one.
 */
function leaveLineChoice({ line }: KeyPress) {
  return line ? setInteractiveHuman('') : backToProductEntry()
}

function selectedLine(sale: SceneSaleState): SaleProduct | undefined {
  // `??` and not `||`, because 0 is the first line; a missing selection becomes -1 and finds
  // nothing.
  return sale.productList[sale.selectedProductListIndex ?? -1]
}

/** By its number or its code, else the selected one. A code means a line that is sold alone before one inside a combo. */
function findMeantLine({ line: typed, sale, settings }: KeyPress): number | null {
  // May be null, when nothing is selected either.
  if (!typed) return sale.selectedProductListIndex
  // Positions count from 1: "3" is index 2. "0" gives -1, for which there is no line, and the
  // caller reports that.
  if (settings.general.selectProductBySequential) return Number(typed) - 1
  // Cancelled lines are passed over, so a code still finds a later line of the same product after
  // the first was cancelled.
  const hasCode = (line: SaleProduct) => !line.cancelled && line.product_code === typed
  const alone = sale.productList.findIndex(line => hasCode(line) && !isComboItem(line))
  // With no match at all this is -1 and not null, so that the caller reports an unknown product
  // where null would do nothing.
  return alone >= 0 ? alone : sale.productList.findIndex(hasCode)
}

/** Does something with the line that the operator chose, or says why not. */
function withChosenLine(
  press: KeyPress,
  act: (index: number, line: SaleProduct) => AppThunk<unknown>,
): AppThunk<unknown> | undefined {
  const index = findMeantLine(press)
  // Nothing typed and nothing selected: Enter is ignored without a message. The test is for null,
  // since 0 is a valid index.
  if (index === null) return undefined
  const line = press.sale.productList[index]
  // What was typed stays, to be mended.
  if (!line) return updateSaleReducer({ interactiveError: PRODUCT_NOT_FOUND })
  // A line from a service order is turned down here for discount, surcharge and cancellation
  // alike, before `act` runs.
  return isFromServiceOrder(line) ? tell(FROM_SERVICE_ORDER) : act(index, line)
}

/**
 * Shows the message and empties the input line but keeps the status, so another line can be chosen
 * at once.
 */
function tell(interactiveError: string) {
  return updateSaleReducer({ interactiveError, ...lineFields('') })
}

function chooseLineForDiscount(press: KeyPress): AppThunk<unknown> | undefined {
  return withChosenLine(press, (selectedProductListIndex, line) => {
    // A combo line takes a discount only under the grouping model. refuseDiscount repeats this
    // test at each key of the amount, so the two must agree.
    if (isComboItem(line) && !isComboGroupingModel(press.settings.general)) return tell(NO_COMBO_DISCOUNT)
    // Status, selection and input line change in one update. The typed line number has to go, or
    // it would become the first digits of the amount.
    return updateSaleReducer({
      saleStatus: STATUS_WAITING_PRODUCT_DISCOUNT_VALUE,
      selectedProductListIndex,
      ...lineFields(''),
    })
  })
}

function chooseLineForSurcharge(press: KeyPress): AppThunk<unknown> | undefined {
  return withChosenLine(press, (selectedProductListIndex, line) => {
    // Unlike a discount, a surcharge on a combo line is refused whatever the model.
    if (isComboItem(line)) return tell(NO_COMBO_SURCHARGE)
    return updateSaleReducer({
      saleStatus: STATUS_WAITING_PRODUCT_SURCHARGE_VALUE,
      selectedProductListIndex,
      ...lineFields(''),
    })
  })
}

/** The line may have gone, or become untouchable, while its discount was being typed. */
function refuseDiscount({ sale, settings }: KeyPress): string | null {
  // Looks at the line selected now, not at the one found when the question opened. Null means that
  // there is no objection and the key goes on to the rules below.
  const line = selectedLine(sale)
  if (!line) return PRODUCT_NOT_FOUND
  if (isFromServiceOrder(line)) return FROM_SERVICE_ORDER
  return isComboItem(line) && !isComboGroupingModel(settings.general) ? NO_COMBO_DISCOUNT : null
}

function refuseSurcharge({ sale }: KeyPress): string | null {
  const line = selectedLine(sale)
  if (!line) return PRODUCT_NOT_FOUND
  return isFromServiceOrder(line) ? FROM_SERVICE_ORDER : null
}

/**
 * The rules call this with a reason in hand; the empty text serves the type, which also allows
 * null. Unlike `tell`, it gives up the question and returns to product entry.
 */
function leaveRefusedLine(refusal: string | null) {
  return updateSaleReducer({
    saleStatus: STATUS_WAITING_PRODUCT,
    interactiveError: refusal ?? '',
    ...lineFields(''),
  })
}

function openNote({ sale }: KeyPress): AppThunk<unknown> | undefined {
  // Goes by the selection alone, as this status has no rule for typing a number or a code.
  const line = selectedLine(sale)
  if (!line) return undefined
  if (isFromServiceOrder(line)) return tell(FROM_SERVICE_ORDER)
  if (isPizzaItem(line)) return tell(PIZZA_EDIT_REFUSED_MESSAGE)
  // The note already on the line is loaded, so that editing starts from it and not from an empty
  // text.
  return updateSaleReducer({
    saleStatus: STATUS_WAITING_PRODUCT_NOTE,
    productNote: line.note ?? '',
  })
}

function confirmLineToCancel(press: KeyPress): AppThunk<unknown> | undefined {
  return withChosenLine(press, selectedProductListIndex => dispatch => {
    // The choice is stored before the confirmation opens, because cancelSelectedItem and
    // productCancellationText are passed on without an index. The emptied input line also lets one
    // CANCEL leave the confirmation, where leaveLineChoice would otherwise clear the text first.
    dispatch(updateSaleReducer({ selectedProductListIndex, ...lineFields('') }))
    dispatch(
      openGuardedConfirmation({
        status: STATUS_CONFIRMING_PRODUCT_CANCELATION,
        permission: 'can_cancel_item',
        run: cancelSelectedItem,
        describe: productCancellationText,
        refuse: backToProductEntry,
      }),
    )
  })
}
