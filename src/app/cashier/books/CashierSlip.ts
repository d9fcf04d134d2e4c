import { PrintBuilder } from '@/device/print/PrintBuilder'
import { buildStoreHeader } from '@/device/printout/blocks'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { formatMoney } from '@/helper/Function/numbers'
import { sanitizeText } from '@/helper/Function/text'
import type { HelperSettings } from '@/type/HelperSettings'

export const formatInstant = (value: Date | string) => dateLibrary(value).format('DD/MM/YYYY HH:mm:ss')

/** A printout of the cashier, line by line, in the form that all of them share. */
export class CashierSlip {
  readonly pieces: string[] = []
  private readonly builder: PrintBuilder
  private readonly columns: number

  constructor(settings: HelperSettings, title: string, { reportText = false } = {}) {
    this.builder = new PrintBuilder(settings, { reportText })
    this.columns = this.builder.columns
    this.pieces.push(this.builder.reset(), buildStoreHeader(this.builder, settings))
    this.heading(title.toUpperCase())
  }

  heading(text: string): this {
    return this.add(this.builder.text(text, true, this.columns, 'center'))
  }

  centered(text: string): this {
    return this.add(this.builder.text(text, false, this.columns, 'center'))
  }

  text(text: string, bold = false, alignment: 'left' | 'right' = 'left'): this {
    return this.add(this.builder.text(text, bold, this.columns, alignment))
  }

  dashes(): this {
    return this.add(this.builder.line())
  }

  feed(lines = 1): this {
    return this.add(this.builder.feed(lines))
  }

  /**
   * The label at the left, its value at the right, exactly as wide as the paper. A long label gives way; a long value, such
   * as a note, takes the lines below.
   */
  row(label: string, value: string | number, bold = false): this {
    const name = sanitizeText(label)
    const title = name.endsWith(':') ? name : `${name}:`
    const shown = sanitizeText(String(value))
    const gap = this.columns - title.length - shown.length
    if (gap < 0 && shown.length > this.columns / 2) {
      return this.text(title, bold).text(shown, bold)
    }
    const line =
      gap >= 0
        ? title + ' '.repeat(gap) + shown
        : `${title.slice(0, Math.max(0, this.columns - shown.length - 1))} ${shown}`
    return this.add(this.builder.text(line, bold))
  }

  money(label: string, value: number | null | undefined, bold = false): this {
    return this.row(label, formatMoney(value), bold)
  }

  /** Closes the printout with the time of printing. */
  finish(): string[] {
    const printed = `Impresso em ${dateLibrary(trustedNow()).format('DD/MM/YYYY [as] HH:mm:ss')}`
    // Narrow paper has no room for the seconds.
    this.dashes()
      .heading(printed.length <= this.columns ? printed : printed.slice(0, -3))
      .feed(4)
    return this.pieces
  }

  private add(piece: string): this {
    this.pieces.push(piece)
    return this
  }
}
