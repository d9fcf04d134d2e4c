/*
 * Frames the product grid with the ways out of it: conclude, look at the comanda's products, or
 * print. The grid gets no props, so the picks show up here through the store, as the selected
 * comanda's quantity on the header's badge. The action bar repeats the header's actions on keys,
 * and is drawn only while a comanda is selected and the platform is not Android.
 */
import { Button } from '@/core/kit/Button'
import { useAppDispatch, useAppState } from '@/core/store'
import { isAndroid } from '@/helper/Function/platform'
import { escapeHtml } from '@/helper/Function/text'
import { notifyPreSaleConfirmation } from '@/order/presale/notifyPreSaleConfirmation'
import { showPreSaleProducts } from '@/order/presale/preSaleProducts'
import { SelectionGrid } from '@/sale/screen/selection/SelectionGrid'
import { CollectorHeader, useOpenPreSaleTitle } from './CollectorHeader'
import { canPrintFromCollector, printFromCollector } from './printFromCollector'
import { usePreSaleWords } from './usePreSaleWords'

/** The touch counter's shelves: what the waiter picks goes to the open comanda. */
export function PreSaleProductSelection() {
  const dispatch = useAppDispatch()
  // Weighed goods make the quantity fractional, and the badge shows a whole number: 2 pieces and
  // 0.35 kg are 2.35, shown as 2. With no comanda selected it is 0.
  const count = useAppState(state => Math.round(state.SceneSale.selectedPreSale?.totalquantity ?? 0))
  const isOpen = useAppState(state => state.SceneSale.selectedPreSale !== null)
  return (
    <>
      <CollectorHeader
        title={useOpenPreSaleTitle()}
        left={{ icon: 'arrow-left', label: 'Concluir e voltar', onClick: () => dispatch(notifyPreSaleConfirmation()) }}
        right={{ icon: 'list', label: 'Ver os produtos', badge: count, onClick: () => dispatch(showPreSaleProducts()) }}
      />
      <SelectionGrid />
      {isOpen && !isAndroid() && <PreSaleActionBar />}
    </>
  )
}

/**
 * CANCEL, F2, F3 and F4 belong to the buttons drawn here, so these bindings come and go with the
 * bar. Returning to the list and concluding run the same thunk, so neither of them skips the
 * confirmation.
 */
function PreSaleActionBar() {
  const dispatch = useAppDispatch()
  const { term, ofTheTerm } = usePreSaleWords()
  const canPrint = useAppState(canPrintFromCollector)
  const conclude = () => dispatch(notifyPreSaleConfirmation())
  // The const assertion keeps 'light' a literal, where a plain string would not fit the button's
  // colour type. It is spread first in each button, which lets the last one replace the colour
  // with 'success'.
  const plain = { color: 'light', keepsFocusAway: true } as const
  return (
    <nav className="PreSaleActionBar">
      <Button {...plain} text={escapeHtml(`Lista de ${term}s`)} keyAction="CANCEL" onClick={conclude} />
      <Button
        {...plain}
        text={escapeHtml(`Produtos ${ofTheTerm}`)}
        hotkey="F2"
        onClick={() => dispatch(showPreSaleProducts())}
      />
      {canPrint && (
        <Button
          {...plain}
          text={escapeHtml(`Imprimir ${term}`)}
          hotkey="F3"
          onClick={() => dispatch(printFromCollector())}
        />
      )}
      <Button {...plain} text="Concluir" color="success" hotkey="F4" onClick={conclude} />
    </nav>
  )
}
