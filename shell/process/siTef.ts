import { getMessage } from '../file/log'
import { callSiTef, SITEF_FUNCTIONS, type SiTefRequest } from './callSiTef'
import { loadDll, type NativeLibrary } from './functions'

let library: NativeLibrary<typeof SITEF_FUNCTIONS> | undefined

/** The long-lived process of the card library, which keeps the state of a payment between two calls and may block. */
process.on('message', ({ id, request }: { id: number; request: SiTefRequest }) => {
  const [, , programDataFolder = '', softwareHouseCnpj = ''] = process.argv
  try {
    if (!library || request.funcao === 'preparar') {
      library = loadDll('CliSiTef64I', SITEF_FUNCTIONS, programDataFolder)
    }
    process.send?.({ id, data: callSiTef(library, request, softwareHouseCnpj) })
  } catch (error) {
    process.send?.({ id, error: getMessage(error) })
  }
})
