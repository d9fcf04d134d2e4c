/*
 * Collects the data of a new customer order in one form state and dispatches it whole on
 * confirmation. The plain texts are bound by name, while the products are a list of rows that can
 * only be edited or extended. The view checks nothing itself beyond keeping the time field
 * disabled until a date is typed.
 */
import { useState } from 'react'
import { Button } from '@/core/kit/Button'
import { TextField } from '@/core/kit/TextField'
import { useAppDispatch } from '@/core/store'
import { formatPhone } from '@/helper/Function/identifiers'
import { type CustomerOrderForm, createCustomerOrder, type ProductRow } from '@/order/customerOrder/createCustomerOrder'
import { OrderFrame } from './OrderFrame'

/**
 * The same object stands for every added row, so a change must replace the row with a copy and
 * never write into it.
 */
const EMPTY_ROW: ProductRow = { productname: '', quantity: '', saleunit: 'KG' }
const EMPTY_FORM: CustomerOrderForm = {
  customername: '',
  customerphone: '',
  customercpfcnpj: '',
  forecastdate: '',
  forecasttime: '',
  note: '',
  products: [EMPTY_ROW],
}

export function NewOrderView() {
  const dispatch = useAppDispatch()
  const [form, setForm] = useState(EMPTY_FORM)
  // Ties a field to the form entry of that name. The products are excluded by type because they
  // are a list and not a text.
  const bind = (name: Exclude<keyof CustomerOrderForm, 'products'>) => ({
    value: form[name],
    // Builds on the latest state, so two changes before the next drawing do not undo each other.
    onChange: (text: string) => setForm(typed => ({ ...typed, [name]: text })),
  })
  // Takes a function from the old rows to new ones, used both for editing and for appending. It
  // has to return a new array, as rows.with and the spread do.
  const changeRows = (change: (rows: ProductRow[]) => ProductRow[]) =>
    setForm(typed => ({ ...typed, products: change(typed.products) }))
  return (
    <OrderFrame
      title="Nova encomenda"
      confirm={{ text: 'Abrir encomenda', color: 'success', onClick: () => dispatch(createCustomerOrder(form)) }}
    >
      <div className="fields customer">
        <TextField label="Nome do cliente" {...bind('customername')} />
        <TextField label="Telefone" inputMode="tel" format={formatPhone} {...bind('customerphone')} />
      </div>
      <div className="fields">
        <TextField label="CPF/CNPJ (opcional)" {...bind('customercpfcnpj')} />
        <TextField label="Retirada prevista (data)" type="date" {...bind('forecastdate')} />
        <TextField
          label="Horário da retirada (opcional)"
          type="time"
          disabled={!form.forecastdate}
          {...bind('forecasttime')}
        />
      </div>
      {form.products.map((row, index) => (
        <ProductFields
          // biome-ignore lint/suspicious/noArrayIndexKey: rows are only appended
          key={index}
          row={row}
          isFirst={index === 0}
          onChange={fields => changeRows(rows => rows.with(index, { ...rows[index], ...fields }))}
        />
      ))}
      <Button
        text="Adicionar produto"
        color="light"
        icon="plus"
        onClick={() => changeRows(rows => [...rows, EMPTY_ROW])}
      />
      <TextField label="Observação (opcional)" {...bind('note')} />
    </OrderFrame>
  )
}

interface ProductFieldsProps {
  row: ProductRow
  /** Only the first row shows its labels. */
  isFirst: boolean
  /**
   * Receives only the changed field, which the parent lays over the row: a quantity of '2' leaves
   * the product name and the unit as they were.
   */
  onChange: (fields: Partial<ProductRow>) => void
}

function ProductFields({ row, isFirst, onChange }: ProductFieldsProps) {
  // Later rows carry the label as aria-label, so a field without a visible label still has a name
  // for screen readers.
  const bind = (name: keyof ProductRow, label: string) => ({
    ...(isFirst ? { label } : { 'aria-label': label }),
    value: row[name],
    // Reports the change upward and keeps nothing here; the row is drawn from the form state
    // again.
    onChange: (text: string) => onChange({ [name]: text }),
  })
  return (
    <div className="fields product">
      <TextField placeholder="Ex.: Pernil" {...bind('productname', 'Produto')} />
      <TextField placeholder="Opcional" inputMode="decimal" {...bind('quantity', 'Qtde. estimada')} />
      <TextField {...bind('saleunit', 'Unidade')} />
    </div>
  )
}
