/*
 * Lists the movements of returnable packaging, optionally narrowed to one date, with a reprint or
 * a deletion where a record still allows it. The date, the records and the loading flag are in the
 * SceneRoutineReturnable state. The filter stores its date and dispatches the load, and the table
 * is replaced by a notice while the flag is set.
 */
import { Button } from '@/core/kit/Button'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch, useAppState } from '@/core/store'
import { dateLibrary, parseCloudDate } from '@/helper/Function/dates'
import { deleteReturnableRecord, loadReturnableHistory } from '@/order/returnable/returnableHistory'
import { countRemaining, printVoucher, setRoutineReturnable } from '@/order/returnable/returnableRoutine'
import type { ReturnableRecord } from '@/type/orders'

/**
 * Ten characters, the length of a complete date as the filter compares it.
 */
const DATE_LENGTH = 'YYYY-MM-DD'.length

/** Every movement of packaging, or those of one day. */
export function ReturnableHistoryPage() {
  const dispatch = useAppDispatch()
  const { filterDate, historyData, loadingHistoryData } = useAppState(state => state.SceneRoutineReturnable)
  // The load is dispatched without the date, so the new value has to be in the state first.
  const filter = (date: string) => {
    dispatch(setRoutineReturnable({ filterDate: date }))
    // An empty date loads too, which is how the filter is taken off. A partial text such as
    // "2024-0" has 6 characters: it is stored, but loads nothing.
    if (date === '' || date.length === DATE_LENGTH) dispatch(loadReturnableHistory())
  }
  return (
    <>
      <TextField type="date" aria-label="Data" placeholder="Filtre uma data..." value={filterDate} onChange={filter} />
      {loadingHistoryData ? (
        <p className="RoutineNotice">Carregando dados...</p>
      ) : (
        <HistoryTable records={historyData} />
      )}
    </>
  )
}

/**
 * An empty list leaves just the header row; there is no notice for it.
 */
function HistoryTable({ records }: { records: readonly ReturnableRecord[] }) {
  return (
    <table className="table">
      <thead>
        <tr>
          <th>Data e hora</th>
          <th>Recibo</th>
          <th>Produto</th>
          <th className="number">Quantidade</th>
          <th className="number">Restante</th>
          <th>Observação</th>
          <th aria-label="Ações" />
        </tr>
      </thead>
      <tbody>
        {records.map(record => (
          <ReturnableHistoryRow key={record.idreturnablecontrol} record={record} />
        ))}
      </tbody>
    </table>
  )
}

function ReturnableHistoryRow({ record }: { record: ReturnableRecord }) {
  const dispatch = useAppDispatch()
  // Without a usable creation date both halves of the cell stay empty, and the rest of the row is
  // still drawn.
  const created = parseCloudDate(record.created)
  // Movements out are shown negative: a quantity of 5 reads -5. A movetype other than "out" is
  // treated as an entry.
  const isOut = record.movetype === 'out'
  // The remainder decides both buttons. An entry of 6 with 6 left can be reprinted and deleted;
  // with 4 left it can just be reprinted, because part of it has been used; with 0 left it offers
  // neither.
  const remaining = countRemaining(record)
  return (
    <tr>
      <td>
        {created && dateLibrary(created).format('DD/MM/YYYY')}
        <br />
        {created && dateLibrary(created).format('HH:mm:ss')}
      </td>
      <td>{record.sequential}</td>
      <td className="words">{[record.plucode, record.productname].filter(Boolean).join(' - ')}</td>
      <td className={`number ${isOut ? 'outgoing' : ''}`}>{isOut ? -record.quantity : record.quantity}</td>
      <td className="number">{remaining}</td>
      <td className="words">{record.note}</td>
      <td className="actions">
        {remaining > 0 && (
          <Button
            color="light"
            icon="print"
            title="Reeimprimir vale-desconto"
            onClick={() => dispatch(printVoucher(record.sequential, [record]))}
          />
        )}
        {!isOut && remaining === record.quantity && (
          <Button
            color="light"
            icon="trash"
            title="Excluír registro"
            onClick={() => dispatch(deleteReturnableRecord(record.idreturnablecontrol))}
          />
        )}
      </td>
    </tr>
  )
}
