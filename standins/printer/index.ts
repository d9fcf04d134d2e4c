export { decodePrintout, type Printout } from './decodePrintout'
export { type Printer, type PrinterOptions, type PrintJob, startPrinter } from './startPrinter'
