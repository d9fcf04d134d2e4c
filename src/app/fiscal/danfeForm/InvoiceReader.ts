import { dateLibrary } from '@/helper/Function/dates'
import { formatCpfCnpj } from '@/helper/Function/identifiers'
import { formatNumber } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'

/** Reads a part of an NF-e's XML by paths such as "emit CNPJ". All but `plain` answer markup; what is missing is empty. */
export class InvoiceReader {
  constructor(private readonly parent: ParentNode) {}

  all(path: string): InvoiceReader[] {
    return Array.from(this.parent.querySelectorAll(path), element => new InvoiceReader(element))
  }

  plain(path: string): string {
    return this.parent.querySelector(path)?.textContent?.trim() ?? ''
  }

  text(path: string): string {
    return escapeHtml(this.plain(path))
  }

  money(path: string): string {
    return formatNumber(this.plain(path))
  }

  /** A quantity or a unit price with all its decimals: multiplied, they must give the line's total. */
  exact(path: string, fewestDecimals: number): string {
    const decimals = this.plain(path).split('.')[1]?.replace(/0+$/, '').length ?? 0
    return formatNumber(this.plain(path), Math.min(10, Math.max(fewestDecimals, decimals)))
  }

  date(path: string, format = 'DD/MM/YYYY'): string {
    return this.plain(path) ? dateLibrary(this.plain(path)).format(format) : ''
  }

  /** The CNPJ or the CPF of a party, with its mask. */
  taxId(party: string): string {
    const taxId = this.plain(`${party} CNPJ`) || this.plain(`${party} CPF`)
    return taxId ? escapeHtml(formatCpfCnpj(taxId)) : this.text(`${party} idEstrangeiro`)
  }

  street(address: string): string {
    return ['xLgr', 'nro', 'xCpl']
      .map(name => this.text(`${address} ${name}`))
      .filter(Boolean)
      .join(', ')
  }

  postalCode(address: string): string {
    return this.text(`${address} CEP`).replace(/^(\d{5})(\d{3})$/, '$1-$2')
  }
}
