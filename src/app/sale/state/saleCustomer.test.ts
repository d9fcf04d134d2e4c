/*
 * Checks who counts as the buyer after a customer is chosen, a number is typed or a comanda is
 * opened. Each case starts from a plain state object, lets one of the three functions work out a
 * change, merges it and compares the result, with no store involved. The tests at the end look at
 * what hangs on the buyer: the NF-e request and the fidelity prices.
 */
import { describe, expect, test } from 'vitest'
import { INITIAL_SALE_STATE, type PreSale, type SaleChange, type SceneSaleState } from '@/type/SceneSale'
import { withCustomer, withFirstNumber, withGuest } from './saleCustomer'

const JOANA = { idcustomer: 'joana', reference: '77', name: 'Joana Alves', cpfcnpj: '24815360294' }
const PEDRO = { idcustomer: 'pedro', name: 'Pedro Rocha', cpfcnpj: '52998224725' }
const BIA = { idcustomer: 'bia', name: 'Bia' }
/**
 * The same numbers with their mask. Records hold bare digits while the sale holds the masked form,
 * so cases that mix the two also check the conversion.
 */
const [JOANAS, PEDROS] = ['248.153.602-94', '529.982.247-25']

/**
 * Keys missing from the change keep their old value, so a function has to write null to clear a
 * field.
 */
const change = (sale: SceneSaleState, data: SaleChange) => ({ ...sale, ...data }) as SceneSaleState
const start = (fields: SaleChange = {}) => change(INITIAL_SALE_STATE, fields)
/**
 * The extra fields are already in the sale when the customer is chosen, so the choice can depend
 * on them, as with a delivery.
 */
const of = (customer: Parameters<typeof withCustomer>[1], fields?: SaleChange) =>
  change(start(fields), withCustomer(start(fields), customer))
/**
 * Record, id, name and number are compared together, so a buyer of whom only a part was replaced
 * or cleared fails the case. A cleared field must be null; undefined would not pass.
 */
const describeBuyer = (sale: SceneSaleState) => [
  sale.selectedCustomer?.idcustomer ?? null,
  sale.customerId,
  sale.customerName,
  sale.customerCpfCnpj,
]
const comanda = (fields: Partial<PreSale>) => ({ idpresale: '7', ...fields }) as PreSale

const NOBODY = [null, null, null, null]
const WHOLE_JOANA = ['joana', 'joana', 'Joana Alves', JOANAS]
const CASES: { name: string; sale: SceneSaleState; change: (sale: SceneSaleState) => SaleChange; buyer: unknown[] }[] =
  [
    {
      name: 'the last one who is chosen buys, whole',
      sale: of(PEDRO),
      change: sale => withCustomer(sale, JOANA),
      buyer: WHOLE_JOANA,
    },
    {
      name: 'his own number, typed again, leaves him',
      sale: of(JOANA),
      // The typed number is masked and the record's is not. They must still count as the same, or
      // the customer would lose name and record by confirming his own number.
      change: sale => withCustomer(sale, { cpfcnpj: JOANAS }),
      buyer: WHOLE_JOANA,
    },
    {
      name: "another's number takes name and record along",
      sale: of(JOANA),
      // Only the number is known of the new buyer, so the old name must not stay beside it.
      change: sale => withCustomer(sale, { cpfcnpj: PEDROS }),
      buyer: [null, null, null, PEDROS],
    },
    {
      name: 'a guest who was called by his name gives his number',
      sale: start(withGuest(start(), comanda({ customername: 'Nina' }), true)),
      // This name came without record or number, so nothing contradicts the new number and the
      // name stays.
      change: sale => withCustomer(sale, { cpfcnpj: PEDROS }),
      buyer: [null, null, 'Nina', PEDROS],
    },
    {
      name: 'a delivery stays with its recipient, whoever pays for the coupon',
      sale: of(JOANA, { preSaleType: 'delivery' }),
      // Differs from the case of another's number above only in the presale type: here just the
      // number for the coupon changes.
      change: sale => withCustomer(sale, { cpfcnpj: PEDROS }),
      buyer: ['joana', 'joana', 'Joana Alves', PEDROS],
    },
    {
      name: 'whoever is taken off leaves nothing',
      sale: of(JOANA),
      change: sale => withCustomer(sale, null),
      buyer: NOBODY,
    },
    {
      name: "the comanda's guest buys, whoever was chosen before",
      sale: of(JOANA),
      change: sale => withGuest(sale, comanda({ customername: 'João' }), true),
      buyer: [null, null, 'João', null],
    },
    {
      name: 'a comanda that names nobody leaves whoever was chosen',
      sale: of(JOANA),
      // The comanda's number is not taken either, as it would otherwise stand beside the name of
      // somebody else.
      change: sale => withGuest(sale, comanda({ customercpfcnpj: PEDROS }), false),
      buyer: WHOLE_JOANA,
    },
    {
      name: 'a comanda that was begun for the customer keeps his record',
      sale: of(JOANA),
      // The record matches, so the shorter name on the comanda does not replace the full one.
      change: sale => withGuest(sale, comanda({ idcustomer: 'joana', customername: 'Joana' }), true),
      buyer: WHOLE_JOANA,
    },
    {
      name: 'a payer gives his number to a sale of nobody',
      sale: start(),
      change: sale => withFirstNumber(sale, PEDRO.cpfcnpj),
      buyer: [null, null, null, PEDROS],
    },
    {
      name: 'a payer gives none to a customer who is registered without one',
      sale: of(BIA),
      // The sale has a buyer already, and a payer's number beside that record would mix two
      // people. In the case before there is no buyer, so the number is taken and masked.
      change: sale => withFirstNumber(sale, PEDRO.cpfcnpj),
      buyer: ['bia', 'bia', 'Bia', null],
    },
  ]
test.each(CASES)('$name', ({ sale, change: changeOf, buyer }) => {
  expect(describeBuyer(change(sale, changeOf(sale)))).toEqual(buyer)
})

describe('what goes with a customer', () => {
  test('his NF-e, when somebody else buys', () => {
    const sale = change(of(PEDRO), { customerNfeRequested: true })
    expect(change(sale, withCustomer(sale, JOANA)).customerNfeRequested).toBe(false)
    // The same record with another spelling of the name is no change of buyer, so the request
    // stays.
    expect(change(sale, withCustomer(sale, { ...PEDRO, name: 'Pedro' })).customerNfeRequested).toBe(true)
  })

  test("his fidelity prices, when another's comanda is opened; not those of somebody else", () => {
    const club = { fidelityCpfCnpj: PEDRO.cpfcnpj, availablePriceListIds: ['clube'], customerPriceListId: 'atacado' }
    // Puts the given membership on a sale that has a customer, then opens a comanda in another
    // name.
    const opened = (member: SaleChange) => {
      const before = change(of(PEDRO), member)
      return change(before, withGuest(before, comanda({ customername: 'João' }), true))
    }
    expect(opened(club)).toMatchObject({ availablePriceListIds: [], customerPriceListId: null })
    // Here the prices came with a number that is not the outgoing customer's, so his leaving does
    // not remove them.
    expect(opened({ ...club, fidelityCpfCnpj: JOANA.cpfcnpj }).availablePriceListIds).toEqual(['clube'])
  })
})
