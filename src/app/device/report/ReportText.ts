import { cleanPrinterText } from '@/device/print/cleanPrinterText'
import { formatNumber } from '@/helper/Function/numbers'
import { sanitizeText } from '@/helper/Function/text'

/** A report in plain lines. For paper every text is cleaned before it is laid out; the screen keeps the accents. */
export class ReportText {
  private readonly lines: string[]

  constructor(
    private readonly columns: number,
    private readonly isForPaper: boolean,
  ) {
    this.lines = isForPaper ? [''] : []
  }

  title(text: string): this {
    const title = this.clean(text)
    const indent = Math.max(0, Math.round((this.columns - title.length) / 2))
    return this.add((' '.repeat(indent) + title).slice(0, this.columns))
  }

  /** A title between two dashed lines. */
  section(title: string): this {
    return this.dashes().title(title).dashes()
  }

  /** Two texts at the sides of a line. */
  sides(left: string, right: string): this {
    const end = this.clean(right)
    return this.add(this.clean(left).padEnd(this.columns - end.length) + end)
  }

  amount(label: string, value: number, decimals = 2): this {
    return this.sides(sanitizeText(label), formatNumber(value, decimals))
  }

  dashes(): this {
    return this.add('-'.repeat(this.columns))
  }

  blank(): this {
    return this.add('')
  }

  toString(): string {
    return this.lines.join('\n')
  }

  private clean(text: string): string {
    return this.isForPaper ? cleanPrinterText(text) : text
  }

  private add(line: string): this {
    this.lines.push(line)
    return this
  }
}
