export { decodePrintout } from './decodePrintout'
export { type Printer, startPrinter } from './startPrinter'
