/*
 * Draws the foot of the receipt: an optional finish button, the item count, the VIP saving and the
 * total. Each part reads the store for itself and takes no props. The button sends the FINISH_SALE
 * action to the sale's key handler instead of finishing the sale on its own.
 */
import { Button } from '@/core/kit/Button'
import { countFigures } from '@/core/kit/countFigures'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import { getAvailableActionGroups } from '@/sale/input/actionGroups'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { getShownSale } from './getShownSale'

/** The way on, and what the customer owes. */
export function SumaryPanelFooter() {
  const quantity = useAppState(state => state.SceneSale.totalQuantity)
  const hasFinishButton = useAppState(state => state.HelperSettings.general.showFinishSaleButtonOnSumaryPanel)
  return (
    <footer className="SumaryPanelFooter">
      {hasFinishButton && <FinishButton />}
      <div className="datum items">
        <span>Itens</span>
        <span>{quantity || 0}</span>
      </div>
      <VipSaving />
      <SaleTotal />
    </footer>
  )
}

function FinishButton() {
  const dispatch = useAppDispatch()
  // Enabled exactly while one of the available action groups offers FINISH_SALE.
  const canFinish = useAppState(state => getAvailableActionGroups(state).some(group => group.includes('FINISH_SALE')))
  return (
    <Button
      text="Finalizar"
      icon="arrow-right"
      color="success"
      disabled={!canFinish}
      tabIndex={-1}
      keepsFocusAway
      onClick={() => dispatch(handleSaleKeyPress({ keyAction: 'FINISH_SALE' }))}
    />
  )
}

function VipSaving() {
  const total = useAppState(state => state.SceneSale.totalItems)
  const saving = useAppState(state => state.SceneSale.totalVipDiscount)
  // Written as a negation so that a missing or NaN saving hides the block too, which a test for
  // zero or less would let through.
  if (!(saving > 0)) return null
  return (
    <dl className="vip">
      <dt>Total normal</dt>
      <dd>{formatMoney(total)}</dd>
      <dt>Desconto VIP</dt>
      <dd>- {formatMoney(saving)}</dd>
    </dl>
  )
}

function SaleTotal() {
  const totalFinal = useAppState(state => getShownSale(state).totalFinal)
  // Uses the same condition as the VIP block, so the amount is called Total when that block is
  // shown and Subtotal otherwise.
  const hasVipDiscount = useAppState(state => state.SceneSale.totalVipDiscount > 0)
  // The text that is shown is also the one handed to countFigures, so the style follows the
  // formatted amount with its separators.
  const amount = formatNumber(totalFinal)
  return (
    <output className="SaleTotal" aria-label="Total da venda" style={countFigures(amount)}>
      <small>
        {hasVipDiscount ? 'Total' : 'Subtotal'} <br />
        R$
      </small>
      <span>{amount}</span>
    </output>
  )
}
