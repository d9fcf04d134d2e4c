import type { SystemPrinter } from '../channels'

/** The printer's name as the system spells it. The browser would send a page for an unknown one to the default printer. */
export function findSystemPrinter(name: string, printers: readonly SystemPrinter[]): string {
  const found = printers.find(printer => printer.name.toLowerCase() === name.toLowerCase())
  if (!found) throw new Error(`A impressora "${name}" não foi encontrada neste computador.`)
  return found.name
}
