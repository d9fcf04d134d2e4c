/*
 * Draws the touch buttons of a receipt line or of a whole combo: cancel, one less, one more and,
 * for lines, edit. useControls works out from the settings and the operation which of them apply,
 * and Control draws each one and keeps its presses away from the row around it. A cancellation
 * goes through a question first, while the other buttons dispatch at once. A combo is addressed by
 * its instance uuid alone, a line by its index, joined by its uuid for cancelling and stepping.
 */
import type { MouseEvent } from 'react'
import { Icon } from '@/core/kit/Icon'
import { useAppDispatch, useAppState } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { isFromServiceOrder } from '@/order/rules/serviceOrderLines'
import { isComboItem } from '@/payment/pricing/comboLines'
import { askLineEdit } from '@/sale/engine/line/askLineEdit'
import { cancelSaleItem } from '@/sale/engine/line/cancelSaleItem'
import { decreaseProductQuantity, increaseProductQuantity } from '@/sale/engine/line/changeQuantity'
import { changeComboQuantity } from '@/sale/item/changeComboQuantity'
import { requestComboCancellation } from '@/sale/item/requestComboCancellation'
import type { SaleProduct } from '@/type/SaleProduct'
import { OPERATION_SALE_RETURN, SALEMODEL_CATEGORIZED } from '@/type/sale'
import { askItemCancellation } from './askItemCancellation'

/**
 * What a finger can do with a line. The traditional counter has keys for it. An entry that is still under way may move the
 * line: its identity finds it all the same.
 */
export function ItemControls({ line, index }: { line: SaleProduct; index: number }) {
  const dispatch = useAppDispatch()
  const { isTouch, hasSteps, hasEdit } = useControls()
  // Comes after the hooks, because React needs the same hooks in the same order at each render.
  if (!isTouch || isFromServiceOrder(line)) return null

  const cancel = () => {
    // The question carries HTML line breaks, so the name is escaped to be shown as plain text. A
    // combo line without a combo name falls back to its product name.
    const name = escapeHtml(isComboItem(line) ? line.comboName || line.product_name : line.product_name)
    const [question, title] = isComboItem(line)
      ? [
          `Este item faz parte de um combo. Tem certeza que deseja cancelar o combo inteiro?<br><br>Combo:<br>${name}`,
          `Cancelar o combo ${name}`,
        ]
      : [`Tem certeza que deseja cancelar o produto?<br><br>Produto:<br>${name}`, `Cancelar o produto ${name}`]
    // The line is cancelled only in the callback, with the user that the question hands over.
    dispatch(
      askItemCancellation(question, title, user => dispatch(cancelSaleItem(index, true, line.internal_uuid, user))),
    )
  }
  return (
    <div className="controls">
      <Control icon="trash-alt" label="Cancelar" disabled={line.cancelled} onPress={cancel} />
      {hasSteps && (
        <>
          <Control
            icon="minus-circle"
            label="Diminuir"
            disabled={line.cancelled}
            onPress={() => dispatch(decreaseProductQuantity(index, line.internal_uuid))}
          />
          <Control
            icon="plus-circle"
            label="Aumentar"
            disabled={line.cancelled}
            onPress={() => dispatch(increaseProductQuantity(index, line.internal_uuid))}
          />
        </>
      )}
      {hasEdit && (
        <Control
          icon="pen-to-square"
          label="Editar"
          disabled={line.cancelled}
          onPress={() => dispatch(askLineEdit(index))}
        />
      )}
    </div>
  )
}

/**
 * Needs no line index, since both actions find the combo's lines by its instance uuid.
 */
export function ComboControls({ comboInstanceUuid, name }: { comboInstanceUuid: string; name: string }) {
  const dispatch = useAppDispatch()
  const { isTouch, hasSteps } = useControls()
  if (!isTouch) return null

  const cancel = () => {
    const combo = escapeHtml(name)
    dispatch(
      askItemCancellation(
        `Tem certeza que deseja cancelar o combo?<br><br>Combo:<br>${combo}`,
        `Cancelar o combo ${combo}`,
        user => dispatch(requestComboCancellation(comboInstanceUuid, user)),
      ),
    )
  }
  // Makes a press handler for a fixed difference: minus hands -1 and plus hands 1 to the same
  // action.
  const step = (delta: number) => () => dispatch(changeComboQuantity(comboInstanceUuid, delta))
  return (
    <div className="controls">
      <Control icon="trash-alt" label="Cancelar" onPress={cancel} />
      {hasSteps && (
        <>
          <Control icon="minus-circle" label="Diminuir" onPress={step(-1)} />
          <Control icon="plus-circle" label="Aumentar" onPress={step(1)} />
        </>
      )}
    </div>
  )
}

function useControls() {
  const isTouch = useAppState(state => state.HelperSettings.general.saleModel === SALEMODEL_CATEGORIZED)
  const hasSteps = useAppState(state => state.HelperSettings.general.showIncraseDecraseButtons)
  const asksQuantity = useAppState(state => state.HelperSettings.general.alwaysAskQuantity)
  const isReturn = useAppState(state => state.SceneSale.operation === OPERATION_SALE_RETURN)
  // Edit stands in for the step buttons. With steps off and the quantity asked, it shows in a sale
  // but not in a return; with steps on it is hidden whatever the other settings say.
  return { isTouch, hasSteps, hasEdit: !hasSteps && asksQuantity && !isReturn }
}

interface ControlProps {
  icon: string
  label: string
  /**
   * Left out by the combo's buttons, which therefore stay enabled.
   */
  disabled?: boolean
  onPress: () => unknown
}

function Control({ icon, label, disabled = false, onPress }: ControlProps) {
  const press = (event: MouseEvent) => {
    // The row selects itself on a click and confirms on a double click. Two quick presses on plus
    // are two steps and also a double click, so both events are stopped at the button; otherwise
    // the row would be selected and confirmed along the way.
    event.stopPropagation()
    onPress()
  }
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      disabled={disabled}
      // The next Enter belongs to the sale, not to this button.
      onMouseDown={event => event.preventDefault()}
      onClick={press}
      onDoubleClick={event => event.stopPropagation()}
    >
      <Icon name={icon} />
    </button>
  )
}
