/*
 * Moves the items of one comanda into another, both picked from the open ones. Each select field
 * writes its choice to the store, and useChosen reads it back through the current list, so the
 * confirm button and the merge itself work on the list's own records. Cancelling and a finished
 * merge share one closing step, which is handed to mergePreSales as a callback.
 */
import { SelectField } from '@/core/kit/SelectField'
import { useAppDispatch, useAppState } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { mergePreSales } from '@/order/presale/mergePreSales'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_LISTING_PRESALES, STATUS_SHOWING_PRESALE_MERGE } from '@/type/sale'
import { usePreSaleWords } from './usePreSaleWords'

type MergeField = 'mergeSourcePreSale' | 'mergeTargetPreSale'

export function PreSaleMergeDialog() {
  const dispatch = useAppDispatch()
  const { term, Term, theTerm, ofTheTerm, ending } = usePreSaleWords()
  const source = useChosen('mergeSourcePreSale')
  const target = useChosen('mergeTargetPreSale')
  // Both choices are dropped along with the status, so that none of them outlives the dialog.
  const closePreSaleMerge = () =>
    dispatch(
      updateSaleReducer({ saleStatus: STATUS_LISTING_PRESALES, mergeSourcePreSale: null, mergeTargetPreSale: null }),
    )
  // Comparing source and target by reference is enough, since both are looked up in the same list
  // and one id yields one object. Two missing choices are caught by the tests before it.
  return (
    <StatusDialog
      status={STATUS_SHOWING_PRESALE_MERGE}
      title={`Unir ${term}s`}
      className="PreSaleForm"
      onCancel={closePreSaleMerge}
      confirmText={`Unir ${escapeHtml(term)}s`}
      confirmDisabled={!source || !target || source === target}
      onConfirm={() => dispatch(mergePreSales(source, target, closePreSaleMerge))}
    >
      <p>{`Todos os itens ${ofTheTerm} de origem serão transferidos para ${theTerm} de destino, e ${theTerm} de origem será removid${ending}.`}</p>
      <Choice field="mergeSourcePreSale" label={`${Term} de origem`} />
      <Choice field="mergeTargetPreSale" label={`${Term} de destino`} />
    </StatusDialog>
  )
}

/** As the newest list has it: the merge is sent under its newest stamp. */
function useChosen(field: MergeField) {
  // A choice whose comanda has left the list becomes null, which empties its field and disables
  // the confirm button.
  return useAppState(
    ({ SceneSale }) => SceneSale.preSaleList.find(({ idpresale }) => idpresale === SceneSale[field]?.idpresale) ?? null,
  )
}

function Choice({ field, label }: { field: MergeField; label: string }) {
  const dispatch = useAppDispatch()
  // The filter stays outside the selector: it builds a new array at each call, which a selector
  // would report as a change every time.
  const open = useAppState(state => state.SceneSale.preSaleList).filter(({ status }) => status === 'open')
  const options = open.map(({ idpresale, identificator, place }) => ({
    value: idpresale,
    label: `${identificator}${place ? ` (${place})` : ''}`,
  }))
  // A picked value that no open comanda carries stores null, and so clears the choice.
  return (
    <SelectField
      label={escapeHtml(label)}
      value={useChosen(field)?.idpresale}
      options={[{ value: '', label: 'Selecione...' }, ...options]}
      onChange={chosen =>
        dispatch(updateSaleReducer({ [field]: open.find(({ idpresale }) => idpresale === chosen) ?? null }))
      }
    />
  )
}
