/*
 * Turns the differences found on a presale that was paid here into one dialog for the cashier.
 * Each possible finding is a condition followed by its sentences; those that hold are joined,
 * escaped and shown together, and if none holds no dialog opens. Late lines stay on the presale to
 * be charged, so they take precedence over a second payment, which then belongs to them.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import type { compareComanda } from '@/order/rules/compareComanda'
import { getPreSaleWords } from '@/order/rules/getPreSaleWords'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import type { PreSaleRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { fetchComanda } from './preSaleCalls'

/** What others did to a presale that was paid here; `there` is what the Portal has left of it. */
export interface OthersWork extends ReturnType<typeof compareComanda> {
  there: Awaited<ReturnType<typeof fetchComanda>>
}

/** Tells the cashier, if there is anything to tell. */
export function tellOthersWork(paid: PreSaleRecord, { there, lines, payments }: OthersWork): AppThunk {
  return (dispatch, getState) => {
    const { theTerm } = getPreSaleWords(getPreSaleTerm(paid.presaletype, getState().SceneSale.preSaleTerm))
    // `theTerm` brings its article, so that "n" before "a comanda 12" reads "na comanda 12" and
    // "d" reads "da comanda 12".
    const name = `${theTerm} ${paid.identificator}`
    const isLate = lines.added.length > 0
    // Else this checkout itself may have ended the presale.
    const isMissed = !paid.mayBeEnded
    const findings: [isTrue: boolean, ...text: string[]][] = [
      [
        isMissed && !there,
        `Outro dispositivo encerrou ou uniu ${name} durante o pagamento neste caixa. Confira se os itens não foram cobrados duas vezes.`,
      ],
      [
        isLate,
        `Estes itens foram lançados n${name} durante o pagamento e não entraram na venda:`,
        ...lines.added.map(describeLine),
        `Só eles ficaram n${name}, para cobrar.`,
      ],
      [
        // Where something is left to charge, that payment pays it.
        !isLate && payments.added.length > 0,
        `Outro caixa recebeu ${addUp(payments.added)} d${name} durante o pagamento neste caixa, que já era do valor todo. Devolva esse valor ao cliente no caixa que o recebeu.`,
      ],
      [
        isMissed && Boolean(there) && lines.removed.length > 0,
        `Estes itens foram retirados d${name} durante o pagamento, e a venda já os cobrou:`,
        ...lines.removed.map(describeLine),
        'Devolva o valor deles ao cliente.',
      ],
      [
        isMissed && Boolean(there) && payments.removed.length > 0,
        `Outro caixa devolveu ao cliente ${addUp(payments.removed)} que já estavam pagos n${name} e que esta venda contou. Cobre esse valor.`,
      ],
    ]
    // An empty array vanishes in `flatMap`, so a finding that does not hold leaves no blank
    // paragraph.
    const told = findings.flatMap(([isTrue, ...text]) => (isTrue ? text.join('\n') : []))
    if (told.length === 0) return
    // Escaping comes first. The other way round, the `<br>` tags would be escaped too and appear
    // as text.
    const text = escapeHtml(told.join('\n\n')).replaceAll('\n', '<br>')
    dispatch(dialogShow({ title: 'Alterações durante o pagamento', text }))
  }
}

export const describeLine = ({ quantity, product_name }: SaleProduct) =>
  `${quantity.toLocaleString('pt-BR')} x ${product_name}`
const addUp = (payments: readonly SalePayment[]) => formatMoney(sumBy(payments, ({ value }) => value))
