import { formatMoney } from '../../src/app/helper/Function/numbers'
import { METHODS, type Method, OPENING_CENTS, type Tally } from './Tally'

/** A figure as somebody states it and as the tally has it, NaN where a line is missing. Cents, unless it is a count. */
export type Comparison = [what: string, stated: number, tallied: number, unit?: 'count']

/** What is wrong, in words; null where the two agree. */
export function describeDifference([what, stated, tallied, unit]: Comparison): string | null {
  if (stated === tallied) return null
  const write = (figure: number) => (unit === 'count' ? String(figure) : formatMoney(figure / 100))
  return Number.isNaN(stated)
    ? `${what}: falta a linha de ${write(tallied)}.`
    : `${what}: ${write(stated)} em vez de ${write(tallied)}.`
}

export const EACH_METHOD = Object.entries(METHODS) as [Method, string][]

const withoutAccents = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '')

/** Compares the first line with this label below a heading. Only a line without an amount may be left out. */
export function compareLine(
  paper: string,
  text: string,
  [heading, label]: [heading: string, label: string],
  tallied: number,
  mayLack = tallied === 0,
): Comparison {
  const [, below = ''] = withoutAccents(text).split(withoutAccents(heading))
  const [section] = below.split('Resumo: ')
  const [, figure] = new RegExp(`^${withoutAccents(label)}:? +(.*\\d) *$`, 'm').exec(section) ?? []
  const missing = mayLack ? 0 : Number.NaN
  const stated = figure ? Number(figure.replace(/[^\d-]/g, '')) : missing
  const what = `${paper}, ${heading.replace(' (', '')}, ${label}`
  return label.startsWith('Qtde') ? [what, stated, tallied, 'count'] : [what, stated, tallied]
}

/** The closing as it was printed, against what the tally has. */
export function comparePrintout(tally: Tally, printout: string): Comparison[] {
  const line = (heading: string, label: string, tallied: number, mayLack?: boolean) =>
    compareLine('fechamento impresso', printout, [heading, label], tallied, mayLack)
  const refunded = tally.moved['cash-refund']
  return [
    line('Resumo de vendas', 'Total final', tally.sold - tally.services - tally.returned),
    line('Resumo de vendas', 'Cancelamentos', tally.cancelled),
    line('Resumo de vendas', 'Devolução', tally.returned),
    line('Resumo de vendas', 'Qtde de vendas', tally.sales),
    line('Resumo: Dinheiro', 'Abertura', OPENING_CENTS),
    line('Resumo: Dinheiro', 'Reforços', tally.moved.reinforcement),
    line('Resumo: Dinheiro', 'Sangrias', tally.moved.bleed),
    line('Resumo: Dinheiro', 'Devoluções em dinheiro', refunded),
    line('Resumo: Dinheiro', 'Total em caixa', tally.drawer),
    line('Resumo: Dinheiro', 'Informado', tally.drawer),
    ...EACH_METHOD.flatMap(([method, name]) => [
      line(`Resumo: ${name} (`, 'Vendas', tally.paid[method]),
      line(`Resumo: ${name} (`, 'Diferença', 0, tally.paid[method] === 0),
    ]),
  ]
}
