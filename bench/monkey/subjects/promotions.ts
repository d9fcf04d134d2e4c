/*
 * Gives a counter three promotions and at most one customer club, and checks that no product line
 * names the same discount twice. The club that is drawn decides the rest: its settings go into the
 * store, and its path is where the Portal is told to be slow, to fail or to answer nonsense.
 * Without a path, both that mischief and the extra request for a CPF weigh 0. The check reads the
 * books only after the play.
 */
import { DEMO_CRESCEVENDAS, DEMO_MERCAFACIL } from '../../../standins/portal/outside/clubs'
import { threeForTwo } from '../../../test/operator/threeForTwo'
import { action, enter, move, press, scan } from '../moves'
import { readBooks } from '../readBooks'
import type { CreateSubject } from '../Subject'
import { COUNTERS } from './counter'

/**
 * Scanned again and again at the product prompt, so that sales gather the cans that the first
 * promotion counts.
 */
const CAN = '7891000000106'
const MEMBER = '24815360294'

const condition = (rule: string, way: string, inputs: object) => [{ rule, way, inputs }]
const PROMOTIONS = [
  threeForTwo('refrigerante-lata'),
  {
    reference: 'acima-de-20',
    name: 'Compras acima de R$ 20,00',
    conditions: condition('document_total', 'totaldocument', { operator: '>', value: '20' }),
    results: [{ rule: 'document_discount', way: 'percent', inputs: { value: '7' } }],
  },
  {
    reference: 'no-dinheiro',
    name: 'Desconto no dinheiro',
    conditions: condition('paymentmethod', 'selected_paymentmethods', { idpaymentmethod: 'dinheiro' }),
    results: [{ rule: 'document_discount', way: 'value', inputs: { value: '0,50' } }],
  },
]

/**
 * The null path stands for a run without a club. The relayed paths are built from the same demo
 * settings that the store receives, so the scripted trouble meets the address that the terminal
 * was given.
 */
const CLUBS: { settings: Record<string, Record<string, unknown>>; path: string | null }[] = [
  { settings: {}, path: null },
  { settings: { verantis: { active: true } }, path: '/verantis/validate' },
  {
    settings: { crescevendas: { active: true, ...DEMO_CRESCEVENDAS } },
    path: `/relay/${DEMO_CRESCEVENDAS.serverUrl}/admin/api/v2/shops`,
  },
  {
    settings: { mercafacil: { active: true, ...DEMO_MERCAFACIL } },
    path: `/relay/${DEMO_MERCAFACIL.serverUrl}/v2.2/transaction/apply`,
  },
]

/** Promotions on products, on the sale and on a payment method, and one club that is slow or down now and then. */
export const promotions: CreateSubject = (dice, saleModel) => {
  if (!COUNTERS.includes(saleModel) || !dice.chance(0.6)) return null
  const { settings, path } = dice.pick(CLUBS)
  // The kind of trouble is drawn when the move is played, not when it is built, so the move's name
  // does not tell which one came.
  const upsetClub = move('o clube demora ou falha', async ({ portal }) => {
    if (path)
      await portal.script({
        path,
        ...dice.pick([{ delayMs: 1500 }, { status: 500 }, { body: { response: 'talvez', items: 'talvez' } }]),
      })
  })
  return {
    store: {
      settings: { ...settings, general: { promotionMissingAlertQuantity: dice.pick([0, 2]) } },
      records: { promotion: PROMOTIONS },
    },
    // Weight 0 keeps the move from being drawn where there is no club to upset.
    mischief: () => [[path ? 3 : 0, upsetClub]],
    answers: {
      STATUS_WAITING_PRODUCT: () => [[2, scan(CAN)]],
      STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION: () => [
        [4, enter(MEMBER)],
        [1, press('Escape')],
      ],
      STATUS_SHOWING_PROMOTION_SUMARY: () => [[1, press('Enter')]],
      STATUS_WAITING_PAYMENT_METHOD: () => [[path ? 0.5 : 0, action('INFORM_CPF')]],
    },
    async check({ terminal }) {
      const sales = (await readBooks(terminal)).filter(({ operation }) => operation === 'sale')
      return sales.flatMap(({ document_number, documentproduct }) => {
        // The promotions of a line are stored as one text with a name per row. "Desconto no
        // dinheiro" on two rows has its first index at 0 and its last at 1, which differ and make
        // a fault; a name that is absent gives -1 twice and passes.
        const names = documentproduct.map(line => (line.applied_promotions ?? '').split('\n'))
        // The first promotion holds for each three cans, and may meet a line more than once: it is left out.
        const twice = [...PROMOTIONS.slice(1).map(({ name }) => name), 'Verantis'].filter(name =>
          names.some(given => given.indexOf(name) !== given.lastIndexOf(name)),
        )
        // A sale tells each name once, however many of its lines repeat it.
        return twice.map(name => `A venda ${document_number} ganhou "${name}" duas vezes.`)
      })
    },
  }
}
