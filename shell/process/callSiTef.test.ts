import { expect, test } from 'vitest'
import { callSiTef, type SITEF_FUNCTIONS } from './callSiTef'
import type { NativeLibrary } from './functions'

type Call = [name: string, ...values: unknown[]]

/** Notes its calls; the interactive function asks for a card number in the cells it is handed. */
function createLibrary() {
  const calls: Call[] = []
  const note =
    (name: string, result: unknown) =>
    (...values: unknown[]) => {
      calls.push([name, ...values])
      return result
    }
  const library = {
    ConfiguraIntSiTefInterativoEx: note('Configura', 0),
    IniciaFuncaoSiTefInterativo: note('Inicia', 10000),
    FinalizaFuncaoSiTefInterativo: note('Finaliza', undefined),
    KeepAlivePinPad: note('KeepAlive', 1),
    EscreveMensagemPermanentePinPad: note('Escreve', undefined),
    ContinuaFuncaoSiTefInterativo: (
      command: number[],
      type: number[],
      _min: unknown,
      _max: unknown,
      buffer: Buffer,
      size: number,
      next: number,
    ) => {
      calls.push(['Continua', buffer.toString().replaceAll('\0', ''), size, next])
      command[0] = 30
      type[0] = 505
      buffer.fill(0).write('Digite o número do cartão')
      return 10000
    },
  } as unknown as NativeLibrary<typeof SITEF_FUNCTIONS>
  return { library, calls }
}

for (const { request, call, reply } of [
  {
    request: {
      funcao: 'ConfiguraIntSiTefInterativoEx',
      IPSiTef: '10.0.0.1',
      IdLoja: '1',
      IdTerminal: 'T1',
      CnpjLoja: '11',
    },
    call: ['Configura', '10.0.0.1', '1', 'T1', '', '[ParmsClient=1=11;2=99]'],
    reply: 0,
  },
  {
    request: {
      funcao: 'IniciaFuncaoSiTefInterativo',
      Funcao: 3,
      Valor: '10,00',
      CupomFiscal: '7',
      DataFiscal: '20260101',
      HoraFiscal: '101010',
      ParamAdic: null,
    },
    call: ['Inicia', 3, '10,00', '7', '20260101', '101010', '', ''],
    reply: 10000,
  },
  {
    request: { funcao: 'ContinuaFuncaoSiTefInterativo', Entrada: 'ação', Continua: '-1' },
    call: ['Continua', 'ação', 20000, -1],
    reply: { retorno: 10000, comando: 30, tipoCampo: 505, valor: 'Digite o número do cartão' },
  },
  {
    request: { funcao: 'ContinuaFuncaoSiTefInterativo' },
    call: ['Continua', '', 20000, 0],
    reply: { retorno: 10000, comando: 30, tipoCampo: 505, valor: 'Digite o número do cartão' },
  },
  {
    request: { funcao: 'FinalizaFuncaoSiTefInterativo', Confirma: '1', CupomFiscal: '7' },
    call: ['Finaliza', 1, '7', '', '', ''],
    reply: undefined,
  },
  { request: { funcao: 'KeepAlivePinPad' }, call: ['KeepAlive'], reply: 1 },
  { request: { funcao: 'preparar' }, call: undefined, reply: false },
  { request: { funcao: 'toString' }, call: undefined, reply: false },
]) {
  test(`${request.funcao} (${Object.keys(request).length - 1} arguments)`, () => {
    const { library, calls } = createLibrary()
    expect(callSiTef(library, request, '99')).toEqual(reply)
    expect(calls[0]).toEqual(call)
  })
}
