/*
 * Builds the payment method rows of the demo store, which differ only in the card rows by the
 * terminal model passed in. One card fragment is spread last into the debit and credit rows, so
 * its values win over fields of the same name. Nothing is stored here; store.ts hands the rows to
 * the state.
 */
import type { Row } from '../tables'

/** The card methods are charged on a card terminal when the store has one. */
export function demoPaymentMethods(tefmodel: string | null): Row[] {
  // A model of null passes through the && and leaves acquirer null as well; 'paygo' gives 'REDE'.
  const card = { tefmodel, acquirer: tefmodel && 'REDE', enableselfcheckout: 1 }
  // Spreading false adds no field, so without 'paygo' the credit row has no installments key at
  // all. DEMO_SETTINGS names 'ifood' and 'food99' as payment method references, so those two must
  // change in both places.
  return [
    {
      reference: 'dinheiro',
      name: 'Dinheiro',
      sequence: 1,
      type: 'cash',
      allowchange: 1,
      opencashdrawer: 1,
      cashiercontrol: 1,
      cashieropen: 1,
      cashierclose: 1,
      cashierincome: 1,
      cashierexpense: 1,
      autofilloncashierclose: 1,
      enablebudget: 1,
      enableselfcheckout: 0,
    },
    {
      reference: 'debito',
      name: 'Débito',
      sequence: 2,
      type: 'debit-card',
      cashierincome: 1,
      ...card,
    },
    {
      reference: 'credito',
      name: 'Crédito',
      sequence: 3,
      type: 'credit-card',
      enableselfcheckoutinstallments: 1,
      requireselfcheckoutinstallmentpermission: 1,
      // The demo's own model; other stores choose their installments.
      ...(tefmodel === 'paygo' && { installments: 6 }),
      ...card,
    },
    {
      reference: 'pix',
      name: 'Pix',
      sequence: 4,
      type: 'pix',
      discountpercentage: 10,
      enableselfcheckout: 1,
    },
    { reference: 'convenio', name: 'Convênio', sequence: 5, type: 'covenant' },
    { reference: 'vale-troca', name: 'Vale-troca', sequence: 16, type: 'exchange', enableselfcheckout: 0 },
    { reference: 'cashback', name: 'Cashback', sequence: 17, type: 'cashback', enableselfcheckout: 0 },
    {
      reference: 'crediario',
      name: 'Crediário',
      sequence: 18,
      type: 'other',
      requirecustomer: 1,
      enableselfcheckout: 0,
    },
    { reference: 'sinal', name: 'Sinal de encomenda', sequence: 19, type: 'customer-order' },
    { reference: 'ifood', name: 'iFood', sequence: 20, type: 'other', cashierclose: 1, enableselfcheckout: 0 },
    { reference: 'food99', name: '99Food', sequence: 21, type: 'other', cashierclose: 1, enableselfcheckout: 0 },
  ]
}
