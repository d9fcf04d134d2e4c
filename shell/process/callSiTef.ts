import type { NativeLibrary } from './functions'

export const SITEF_FUNCTIONS = {
  ConfiguraIntSiTefInterativoEx: { result: 'int', arguments: ['string', 'string', 'string', 'string', 'string'] },
  IniciaFuncaoSiTefInterativo: {
    result: 'int',
    arguments: ['int', 'string', 'string', 'string', 'string', 'string', 'string'],
  },
  ContinuaFuncaoSiTefInterativo: {
    result: 'int',
    arguments: ['int*', 'long*', 'short*', 'short*', 'pointer', 'int', 'int'],
  },
  FinalizaFuncaoSiTefInterativo: { result: 'void', arguments: ['int', 'string', 'string', 'string', 'string'] },
  KeepAlivePinPad: { result: 'int', arguments: [] },
  EscreveMensagemPermanentePinPad: { result: 'void', arguments: ['string'] },
} as const

export type SiTefRequest = { funcao: string; [argument: string]: unknown }

const BUFFER_BYTES = 20_000

/** Calls one function of the card library with the fields of the request; what is missing goes as an empty text. */
export function callSiTef(
  library: NativeLibrary<typeof SITEF_FUNCTIONS>,
  request: SiTefRequest,
  softwareHouseCnpj: string,
): unknown {
  const text = (name: string) => String(request[name] ?? '')
  const number = (name: string) => Math.trunc(Number(request[name])) || 0

  switch (request.funcao) {
    case 'ConfiguraIntSiTefInterativoEx': {
      const clientParameters = `[ParmsClient=1=${text('CnpjLoja')};2=${softwareHouseCnpj}]`
      return library.ConfiguraIntSiTefInterativoEx(
        text('IPSiTef'),
        text('IdLoja'),
        text('IdTerminal'),
        text('Reservado'),
        clientParameters,
      )
    }
    case 'IniciaFuncaoSiTefInterativo':
      return library.IniciaFuncaoSiTefInterativo(
        number('Funcao'),
        text('Valor'),
        text('CupomFiscal'),
        text('DataFiscal'),
        text('HoraFiscal'),
        text('Operador'),
        text('ParamAdic'),
      )
    case 'ContinuaFuncaoSiTefInterativo': {
      const [command, fieldType, minimum, maximum] = [[0], [0], [0], [0]]
      const buffer = Buffer.alloc(BUFFER_BYTES)
      buffer.write(text('Entrada'))
      const retorno = library.ContinuaFuncaoSiTefInterativo(
        command,
        fieldType,
        minimum,
        maximum,
        buffer,
        BUFFER_BYTES,
        number('Continua'),
      )
      // What follows the first NUL is the rest of the typed answer.
      const [valor] = buffer.toString().split('\0', 1)
      return { retorno, comando: command[0], tipoCampo: fieldType[0], valor }
    }
    case 'FinalizaFuncaoSiTefInterativo':
      library.FinalizaFuncaoSiTefInterativo(
        number('Confirma'),
        text('CupomFiscal'),
        text('DataFiscal'),
        text('HoraFiscal'),
        text('ParamAdic'),
      )
      return undefined
    case 'KeepAlivePinPad':
      return library.KeepAlivePinPad()
    case 'EscreveMensagemPermanentePinPad':
      library.EscreveMensagemPermanentePinPad(text('Mensagem'))
      return undefined
    default:
      return false
  }
}
