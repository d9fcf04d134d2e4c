/** What the touch counter asks from the payment to the receipt. */

import { openCounter } from './operator/openCounter'

/**
 * The rows below use this name both as the question they check and as the place other rows start
 * from or return to. One constant keeps the two ends of a chain spelled alike.
 */
const PAYMENT = 'WAITING_PAYMENT_METHOD'
/**
 * Three ways of paying end here: cash, the confirmed payer and the Pix code.
 */
const PRINT = 'CONFIRMING_DOCUMENT_PRINT'
const INSTALLMENTS = 'WAITING_PAYMENT_INSTALLMENTS'
/**
 * This is a text on the screen, where the other constants are state names; `asks` takes either
 * kind. Convênio, cashback and crediário come together here, so four rows name it as the outcome
 * of their `yes`.
 */
const PAYER = 'Confirmação de pagamento'

/**
 * What is set here decides which questions can come up. The withdrawal slip and the exchange
 * coupon have a switch to print and another to ask first, and both must be on for their rows.
 * `installments: 6` leaves room for the 3 that is typed.
 */
const { tryEach, cpf, badge } = openCounter({
  // A supervisor's badge answers what she may not do herself.
  operator: 'ana',
  settings: {
    general: { askCustomerCpfCnpjOnStartSale: true, activeReturnableControl: true },
    printer: {
      askBeforePrinting: true,
      printWithdrawVia: true,
      askIfPrintWithdrawVia: true,
      printExchangeCoupon: true,
      askIfPrintExchangeCoupon: true,
    },
    covenant: { active: true },
    // The shop's own Pix code stands in for the card machine.
    store: { pixKey: 'caixa@mercadomodelo.com.br' },
    tef: { model: 'elgin', forcePixKeyPayment: true },
  },
  records: {
    paymentmethod: [{ reference: 'credito', tefmodel: 'elgin', installments: 6 }],
    customer: [{ idcustomer: 'joana', covenantlimit: 5000, cashback: 5000 }],
  },
})

// Read a row as: from `at`, take the steps in `by`, and `asks` should show. `no` and `yes` hold
// the answer and, where given, the question it lands on; an inner list is several steps of one
// answer. Routes build on each other: the Pix code starts at the instalments, which start at the
// payment. Whoever renames an `asks` must also change the `at` and the outcomes that name it.
// Refusing a paper does not end the chain: 'Não' at the first print still lands on the withdrawal
// slip.
tryEach([
  { asks: 'WAITING_CUSTOMER_CPFCNPJ', startsSale: true, no: ['Cancelar'], yes: [[cpf]] },
  {
    asks: PAYMENT,
    by: 'Finalizar',
    goesOn: 'no',
    no: ['Voltar aos produtos'],
    yes: ['Dinheiro', 'WAITING_PAYMENT_VALUE'],
  },
  { asks: 'WAITING_PAYMENT_VALUE', at: PAYMENT, by: 'Dinheiro', no: ['Cancelar', PAYMENT], yes: ['Confirmar', PRINT] },
  {
    asks: 'WAITING_SALE_DISCOUNT',
    at: PAYMENT,
    by: 'Aplicar desconto',
    no: ['Cancelar', PAYMENT],
    yes: [['1', 'Confirmar'], 'PERMISSION'],
  },
  {
    asks: 'WAITING_SALE_SURCHARGE',
    at: PAYMENT,
    by: 'Aplicar acréscimo',
    no: ['Cancelar', PAYMENT],
    yes: [['1', 'Confirmar'], 'PERMISSION'],
  },
  {
    asks: 'WAITING_RETURNABLE_SEQUENTIAL',
    at: PAYMENT,
    by: 'Desconto em vasilhame',
    no: ['Cancelar', PAYMENT],
    yes: [['1', 'Confirmar'], 'NOTICE'],
  },
  {
    asks: 'WAITING_EXCHANGE_VOUCHER_DOCUMENT',
    at: PAYMENT,
    by: 'Vale-troca',
    no: ['Cancelar', PAYMENT],
    yes: [['1', 'Confirmar'], 'NOTICE'],
  },
  {
    asks: 'CONFIRMING_REUSE_CUSTOMER_CPFCNPJ',
    at: PAYMENT,
    by: ['Convênio', 'Confirmar'],
    goesOn: 'no',
    no: ['Não', 'WAITING_COVENANT_CPFCNPJ'],
    yes: ['Sim', PAYER],
  },
  {
    asks: 'WAITING_COVENANT_CPFCNPJ',
    at: PAYMENT,
    by: ['Convênio', 'Confirmar'],
    no: ['Cancelar', PAYMENT],
    yes: [[cpf], PAYER],
  },
  {
    asks: PAYER,
    at: PAYMENT,
    by: ['Convênio', 'Confirmar', 'Sim'],
    no: ['Cancelar', PAYMENT],
    yes: ['Confirmar pagamento', PRINT],
  },
  {
    asks: 'WAITING_CASHBACK_CPFCNPJ',
    at: PAYMENT,
    by: ['Cashback', 'Confirmar'],
    no: ['Cancelar', PAYMENT],
    yes: [[cpf], PAYER],
  },
  {
    asks: 'WAITING_PAYMENT_CUSTOMER_CPFCNPJ',
    at: PAYMENT,
    by: ['Crediário', 'Confirmar'],
    no: ['Cancelar', PAYMENT],
    yes: [[cpf], PAYER],
  },
  {
    asks: INSTALLMENTS,
    at: PAYMENT,
    by: ['Crédito', 'Confirmar'],
    no: ['Cancelar', PAYMENT],
    yes: [['3', 'Confirmar'], 'WAITING_QRCODE_PAYMENT'],
  },
  {
    asks: 'WAITING_QRCODE_PAYMENT',
    at: INSTALLMENTS,
    by: 'Confirmar',
    no: ['Cancelar ação', PAYMENT],
    yes: ['Pagamento realizado', PRINT],
  },
  {
    asks: PRINT,
    at: PAYMENT,
    by: ['Dinheiro', 'Confirmar'],
    no: ['Não', 'CONFIRMING_WITHDRAWVIA_PRINT'],
    yes: ['Sim, imprimir', 'CONFIRMING_WITHDRAWVIA_PRINT'],
  },
  {
    asks: 'CONFIRMING_WITHDRAWVIA_PRINT',
    at: PRINT,
    by: 'Não',
    no: ['Cancelar', 'CONFIRMING_EXCHANGECOUPON_PRINT'],
    yes: ['Confirmar', 'CONFIRMING_EXCHANGECOUPON_PRINT'],
  },
  {
    asks: 'CONFIRMING_EXCHANGECOUPON_PRINT',
    at: 'CONFIRMING_WITHDRAWVIA_PRINT',
    by: 'Cancelar',
    no: ['Cancelar'],
    yes: ['Confirmar'],
  },
  {
    asks: 'PERMISSION',
    at: PAYMENT,
    by: ['Aplicar desconto', '1', 'Confirmar'],
    no: ['Cancelar', 'WAITING_SALE_DISCOUNT'],
    yes: [[badge], PAYMENT],
  },
])
