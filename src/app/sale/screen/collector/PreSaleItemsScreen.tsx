/*
 * Lists the lines of the open comanda with their quantities and amounts, and lets the waiter
 * change a quantity, go back to the products or conclude. The lines come from
 * SceneSale.productList, and each row gets its line together with its place in that list, because
 * the altered mark and the quantity editor go by index. The row buttons and the way back wrap
 * their action in asKnownWaiter before it is dispatched, while concluding is dispatched as it is.
 * The header carries the same two ways out as the action bar, which is drawn only off Android.
 */
import { Button } from '@/core/kit/Button'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { dateLibrary, parseCloudDate } from '@/helper/Function/dates'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney, formatNumber, roundDecimals } from '@/helper/Function/numbers'
import { isAndroid } from '@/helper/Function/platform'
import { asKnownWaiter } from '@/order/presale/asKnownWaiter'
import { notifyPreSaleConfirmation } from '@/order/presale/notifyPreSaleConfirmation'
import { decreasePreSaleProduct, increasePreSaleProduct, isCountedLine } from '@/order/presale/preSaleProducts'
import { editLineQuantity } from '@/sale/engine/line/changeQuantity'
import { PreSaleLineMakings } from '@/sale/screen/presale/PreSaleLineMakings'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PreSaleProduct } from '@/type/SaleProduct'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { CollectorHeader, useOpenPreSaleTitle } from './CollectorHeader'

/** What the comanda holds, as the Portal has it. */
export function PreSaleItemsScreen() {
  const dispatch = useAppDispatch()
  const lines = useAppState(state => state.SceneSale.productList)
  // A cancelled line adds nothing, and each amount is rounded to cents before it is added. Two
  // lines of 0.333 at 9.99 make 3.33 + 3.33 = 6.66, where rounding the finished sum would give
  // 6.65.
  const total = sumBy(lines, line => (line.cancelled ? 0 : roundDecimals(line.price * line.quantity, 2)))
  const goBack = () => dispatch(asKnownWaiter(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT })))
  const conclude = () => dispatch(notifyPreSaleConfirmation())
  return (
    <>
      <CollectorHeader
        title={useOpenPreSaleTitle()}
        left={{ icon: 'arrow-left', label: 'Voltar aos produtos', onClick: goBack }}
        right={{ icon: 'thumbs-up', label: 'Concluir e voltar', onClick: conclude }}
      />
      <section className="card PreSaleItemsScreen">
        <ul className="PreSaleLines">
          {lines.map(
            (line, index) =>
              !line.cancelled && <Item key={line.idpresaleproduct ?? line.internal_uuid} line={line} index={index} />,
          )}
        </ul>
        <footer>
          Total: <strong>{formatMoney(total)}</strong>
        </footer>
      </section>
      {!isAndroid() && (
        <nav className="PreSaleActionBar">
          <Button text="Voltar aos itens" color="light" keyAction="CANCEL" onClick={goBack} />
          <Button text="Concluir" color="success" hotkey="F4" onClick={conclude} />
        </nav>
      )}
    </>
  )
}

/**
 * The index counts cancelled lines too, since the list is mapped whole and the cancelled ones are
 * skipped while drawing. Of three lines with the second cancelled, the third keeps index 2;
 * filtering before the map would make it 1, and the mark and the editor would then go to another
 * line.
 */
function Item({ line, index }: { line: PreSaleProduct; index: number }) {
  const dispatch = useAppDispatch()
  const { showIncraseDecraseButtons, alwaysAskQuantity } = useAppState(state => state.HelperSettings.general)
  const isAltered = useAppState(state => state.SceneSale.alteredProductIndexList.includes(index))
  const created = parseCloudDate(line.creation)
  const isCounted = isCountedLine(line)
  // The product's name goes into the accessible label, because the buttons show nothing but an
  // icon and would sound alike from row to row. The action is built while rendering and runs on
  // the click.
  const control = (label: string, icon: string, act: AppThunk<unknown>) => (
    <Button
      icon={icon}
      aria-label={`${label} ${line.product_name}`}
      color="light"
      keepsFocusAway
      onClick={() => dispatch(asKnownWaiter(act))}
    />
  )
  // Every row can be decreased, but the other controls are for counted lines: plus where the shop
  // shows those buttons, otherwise the pen where it always asks the quantity. With both settings
  // off, minus stands alone, as it does on a line shown in Kg. A creation stamp that yields no
  // date leaves the time out.
  return (
    <li className={isAltered ? 'altered' : undefined}>
      <div>
        <strong>{line.product_name}</strong>
        <PreSaleLineMakings line={line} />
        {created && <small>{dateLibrary(created).format('DD/MM/YYYY HH:mm:ss')}</small>}
      </div>
      <div className="amounts">
        <div className="quantity">
          {control('Menos', 'minus', decreasePreSaleProduct(line))}
          <b>{isCounted ? line.quantity.toLocaleString('pt-BR') : `${formatNumber(line.quantity, 3)} Kg`}</b>
          {isCounted && showIncraseDecraseButtons && control('Mais', 'plus', increasePreSaleProduct(line))}
          {isCounted &&
            !showIncraseDecraseButtons &&
            alwaysAskQuantity &&
            control('Alterar', 'pen', editLineQuantity(index))}
        </div>
        <strong>{formatMoney(line.totalproduct ?? line.price * line.quantity)}</strong>
      </div>
    </li>
  )
}
