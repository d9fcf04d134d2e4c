/*
 * Shows the dialog in which a pizza is put together: size, flavours, notes and a running price.
 * One `usePizzaBuilder` object holds the choices and is handed down to the flavour picker, the
 * chosen list and the price line, so all of them show the same selection. Confirming goes through
 * the builder, while cancelling resets the product of the sale.
 */
import { Button } from '@/core/kit/Button'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch, useAppState } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { readComplementGroups } from '@/order/rules/complementGroups'
import { priceFlavor } from '@/order/rules/pizzaFlavors'
import {
  computePizzaBaseCents,
  getPizzaPriceRuleLabel,
  normalizePizzaPriceRule,
  PIZZA_FLAVOR_NOTE_MAX_LENGTH,
  PIZZA_NOTE_MAX_LENGTH,
} from '@/order/rules/pizzaPrice'
import { resetProduct } from '@/sale/item/resetProduct'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import { STATUS_WAITING_PIZZA_ASSEMBLY } from '@/type/sale'
import { FlavorPicker } from './FlavorPicker'
import { countFlavors, type PizzaBuilder, usePizzaBuilder } from './usePizzaBuilder'
import './pizza.css'

/** Size, flavours and notes of the pizza being entered. */
export function PizzaBuilderDialog() {
  const isOpen = useAppState(state => state.SceneSale.saleStatus === STATUS_WAITING_PIZZA_ASSEMBLY)
  // The builder's state lives in the inner component, so leaving this status discards it and the
  // next pizza starts without flavours or notes.
  return isOpen ? <OpenBuilder /> : null
}

function OpenBuilder() {
  const dispatch = useAppDispatch()
  const product = useAppState(state => state.SceneSale.product)
  // The hook reads the flavours again whenever this id changes.
  const builder = usePizzaBuilder(product?.idproduct)
  // `isBusy` locks the sizes and the confirm button while a size change or a confirmation runs, so
  // that neither is started twice. Confirming also needs at least one flavour.
  const { sizes, maximum, selection, isBusy } = builder
  return (
    <StatusDialog
      status={STATUS_WAITING_PIZZA_ASSEMBLY}
      title={product?.name ? `Montar pizza — ${product.name}` : 'Montar pizza'}
      size="lg"
      className="ChoiceDialog PizzaBuilder"
      buttons={<PriceLine builder={builder} hasComplements={readComplementGroups(product).length > 0} />}
      confirmText="Continuar"
      confirmDisabled={isBusy || selection.length === 0}
      onConfirm={builder.confirm}
      onCancel={() => dispatch(resetProduct())}
    >
      {sizes.length > 1 && (
        <div className="PizzaSizes">
          {sizes.map(size => (
            <Button
              key={size.idproduct}
              text={escapeHtml(size.name)}
              color={size.idproduct === product?.idproduct ? 'primary' : 'light'}
              aria-pressed={size.idproduct === product?.idproduct}
              disabled={isBusy}
              keepsFocusAway
              onClick={() => builder.chooseSize(size)}
            />
          ))}
        </div>
      )}
      <p className="PizzaHint">
        Escolha de 1 até {countFlavors(maximum)} (partes iguais). Selecionados: {selection.length}/{maximum}
      </p>
      <FlavorPicker builder={builder} />
      <ChosenFlavors builder={builder} />
      <TextField
        aria-label="Observação geral da pizza"
        placeholder="Observação geral da pizza (opcional)"
        maxLength={PIZZA_NOTE_MAX_LENGTH}
        value={builder.note}
        onChange={builder.setNote}
      />
    </StatusDialog>
  )
}

/**
 * The parts are equal, so the fraction depends on the number chosen: with two flavours each reads
 * 1/2, and a third turns all of them into 1/3. The bin can use `toggle` because a flavour listed
 * here is a chosen one, which `toggle` takes out.
 */
function ChosenFlavors({ builder: { selection, setFlavorNote, toggle } }: { builder: PizzaBuilder }) {
  return (
    <ul className="ChosenFlavors">
      {selection.map(flavor => (
        <li key={flavor.idpizzaflavor}>
          <strong>
            1/{selection.length} {flavor.name}
          </strong>
          <TextField
            aria-label={`Observação de ${flavor.name}`}
            placeholder="Observação do sabor (ex.: sem cebola)"
            maxLength={PIZZA_FLAVOR_NOTE_MAX_LENGTH}
            value={flavor.note}
            onChange={note => setFlavorNote(flavor, note)}
          />
          <Button
            color="light"
            icon="trash"
            aria-label={`Tirar ${flavor.name}`}
            keepsFocusAway
            onClick={() => toggle(flavor)}
          />
        </li>
      ))}
    </ul>
  )
}

/**
 * The price of the flavours alone; when the product has complement groups, a small line says that
 * those come in the next step.
 */
function PriceLine({ builder, hasComplements }: { builder: PizzaBuilder; hasComplements: boolean }) {
  const rule = useAppState(state => normalizePizzaPriceRule(state.HelperSettings.pizza.priceRule))
  // A flavour without a price in the current offer counts as 0 instead of being skipped, so
  // `prices.length` stays the number of flavours chosen, which the label of the rule is given.
  const prices = builder.selection.map(flavor => priceFlavor(flavor, builder.offer)?.price_cents ?? 0)
  // Null stands for no price yet and shows the hint instead. Otherwise the amount is in cents and
  // is divided only for display: 4590 becomes 45.90.
  const cents = computePizzaBaseCents(prices, rule)
  return (
    <output className="ChoicePrice">
      {cents === null ? (
        <span>Escolha os sabores para ver o preço</span>
      ) : (
        <span>
          {getPizzaPriceRuleLabel(rule, prices.length)}: <strong>{formatMoney(cents / 100)}</strong>
        </span>
      )}
      {cents !== null && hasComplements && <small>Bordas e adicionais na próxima etapa.</small>}
    </output>
  )
}
