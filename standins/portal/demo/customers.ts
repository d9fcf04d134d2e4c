/*
 * Provides the demo customers as fixed rows and works out their open instalments relative to a
 * given day. The two are joined by idcustomer alone, so both must use the same ids. The minor's
 * birth year is computed once, when the module loads: 1 January, 17 years back, makes him 17 from
 * the first day of that year.
 */
import type { Row } from '../tables'

/**
 * Spread into each customer before the fields that differ, because the later value wins: 'blocked'
 * or a covenantlimit placed above the spread would be overwritten.
 */
const HOME = {
  cep: '01001-000',
  statename: 'São Paulo',
  cityname: 'São Paulo',
  neighborhood: 'Centro',
  address: 'Rua das Flores',
  addresscomplement: '',
  addressreference: '',
  email: '',
  status: 'active',
  covenantactive: false,
  covenantlimit: 0,
  cashback: 0,
}

/** A good payer with a PIN, one at the limit, a blocked one, a minor, a company and one who left. */
export const DEMO_CUSTOMERS: Row[] = [
  {
    idcustomer: 'joana',
    reference: '1001',
    name: 'Joana Alves',
    cpfcnpj: '248.153.602-94',
    phone: '(11) 98888-1001',
    birthday: '1985-04-12',
    ...HOME,
    addressnumber: '12',
    covenantactive: true,
    covenantlimit: 500,
    covenantpin: '0123',
    cashback: 30,
    vip: true,
    fidelity: true,
  },
  {
    idcustomer: 'pedro',
    reference: '1002',
    name: 'Pedro Rocha',
    cpfcnpj: '316.749.250-34',
    phone: '(11) 98888-1002',
    birthday: '1990-09-30',
    ...HOME,
    addressnumber: '80',
    covenantactive: true,
    covenantlimit: 300,
    covenantpin: '4321',
  },
  {
    idcustomer: 'rita',
    reference: '1003',
    name: 'Rita Campos',
    cpfcnpj: '734.812.965-09',
    phone: '(11) 98888-1003',
    birthday: '1978-01-25',
    ...HOME,
    addressnumber: '301',
    status: 'blocked',
    statuscode: 'overdue',
    statusdescription: 'Parcelas em atraso',
    covenantactive: true,
    covenantlimit: 400,
  },
  {
    idcustomer: 'lucas',
    reference: '1004',
    name: 'Lucas Dias',
    cpfcnpj: '862.057.413-26',
    phone: '(11) 98888-1004',
    birthday: `${new Date().getFullYear() - 17}-01-01`,
    ...HOME,
    addressnumber: '7',
  },
  {
    idcustomer: 'padaria-sol',
    reference: '1005',
    name: 'Padaria do Sol Ltda',
    cpfcnpj: '44.555.666/0001-81',
    rgie: '222222222222',
    phone: '(11) 3333-1005',
    ...HOME,
    addressnumber: '150',
    enterprise: 'Padaria do Sol',
    idpricelist: 'atacado',
  },
  {
    idcustomer: 'otto',
    reference: '1006',
    name: 'Otto Dias',
    cpfcnpj: '935.411.347-80',
    phone: '(11) 98888-1006',
    ...HOME,
    addressnumber: '44',
    status: 'inactive',
    covenantactive: true,
  },
]

/** What these customers owe, due around the given day. */
export function demoReceivables(today: Date): Row[] {
  // Shifts by whole days of 86,400,000 ms and keeps the UTC date. From noon UTC on 2025-03-31, an
  // offset of -20 gives 2025-03-11.
  const day = (offset: number) => new Date(today.getTime() + offset * 86_400_000).toISOString().slice(0, 10)
  // Here due is an offset in days, negative when overdue. Pedro's 295 stays just below his
  // covenantlimit of 300.
  const rows = [
    { idcustomer: 'joana', financecode: 'F-2041', installment: 1, installments: 2, due: -20, totalinstallment: 70 },
    { idcustomer: 'joana', financecode: 'F-2041', installment: 2, installments: 2, due: 10, totalinstallment: 50 },
    { idcustomer: 'pedro', financecode: 'F-1987', installment: 1, installments: 1, due: 5, totalinstallment: 295 },
    { idcustomer: 'rita', financecode: 'F-1764', installment: 1, installments: 1, due: -90, totalinstallment: 210 },
  ]
  // Takes due out of the row, so that the bare offset doesn't end up in the record. An offset of
  // -20 is issued at -50, and the id becomes 'F-2041-1'.
  return rows.map(({ due, ...row }) => ({
    idreceivable: `${row.financecode}-${row.installment}`,
    issuedate: day(due - 30),
    duedate: day(due),
    settled: 0,
    ...row,
  }))
}
