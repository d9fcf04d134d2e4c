import { getMessage } from '../file/log'
import { answerParent } from './childScript'
import { printRaw } from './spooler'

/** A throw-away process that hands one job to the system's spooler. */
process.once('message', ({ printer, bytes }: { printer: string; bytes: string }) => {
  printRaw(printer, Buffer.from(bytes, 'latin1')).then(
    () => answerParent({ ok: true }),
    error => answerParent({ ok: false, error: getMessage(error) }),
  )
})
