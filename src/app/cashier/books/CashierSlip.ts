/*
 * Gathers a printout as a list of strings: a call such as text or row has the PrintBuilder format
 * one piece, appends it and returns the slip, so calls can be chained and their order is the order
 * on paper. The constructor has already put in the reset, the store header and the title. Call
 * finish last and once, since it appends the closing lines and returns the slip's own array, not a
 * copy.
 */
import { PrintBuilder } from '@/device/print/PrintBuilder'
import { buildStoreHeader, spread } from '@/device/printout/blocks'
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

  /** The label at the left, its value at the right, exactly as wide as the paper: a long label gives way. */
  row(label: string, value: string | number, bold = false): this {
    // Label and value are sanitized before they are measured, so the lengths below are those of
    // the text that is laid out.
    const name = sanitizeText(label)
    const title = name.endsWith(':') ? name : `${name}:`
    const shown = sanitizeText(String(value))
    const isTooLong = title.length + shown.length > this.columns
    // One column is kept for the space before the value. Without Math.max, a value as wide as the
    // paper would give slice an end of -1, which keeps nearly the whole label instead of none.
    const fitting = isTooLong ? `${title.slice(0, Math.max(0, this.columns - shown.length - 1))} ` : title
    return this.add(this.builder.text(spread(fitting, shown, this.columns, 0), bold))
  }

  money(label: string, value: number | null | undefined, bold = false): this {
    return this.row(label, formatMoney(value), bold)
  }

  /** Closes the printout with the time of printing. */
  finish(): string[] {
    this.dashes()
      .heading(`Impresso em ${dateLibrary(trustedNow()).format('DD/MM/YYYY [as] HH:mm:ss')}`)
      .feed(4)
    return this.pieces
  }

  private add(piece: string): this {
    this.pieces.push(piece)
    return this
  }
}
