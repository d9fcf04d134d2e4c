import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createEnvironment } from '../../shell/environment'
import { answerIntPos } from '../../shell/machine/intPosAnswers'
import type { SiTefRequest } from '../../shell/process/callSiTef'
import { startShell } from '../shell/startShell'
import { type CardTerminal, createCardTerminal } from './createCardTerminal'

/** The library's functions as the stand-in names them, with the arguments that it reads. */
const FUNCTIONS: Record<string, string[]> = {
  ConfiguraIntSiTefInterativoEx: ['Configura', 'IPSiTef', 'IdLoja', 'IdTerminal', 'CnpjLoja'],
  IniciaFuncaoSiTefInterativo: ['Inicia', 'Funcao', 'Valor', 'CupomFiscal', 'ParamAdic'],
  ContinuaFuncaoSiTefInterativo: ['Continua', 'Entrada', 'Continua'],
  FinalizaFuncaoSiTefInterativo: ['Finaliza', 'Confirma', 'CupomFiscal'],
  KeepAlivePinPad: ['KeepAlive'],
}

/**
 * Cards for a test without a window: the shell's card channels are added to the test's shell, or to a new one. The
 * folders of the IntPos clients are real; the library is called directly, without compiler or child process.
 */
export async function startCardTerminal(): Promise<CardTerminal> {
  const dataFolder = mkdtempSync(path.join(tmpdir(), 'quenvar-card-'))
  const card = createCardTerminal()
  const responder = card.installIntPosClients(dataFolder)
  const environment = {
    ...createEnvironment({ dataFolder, log: console }),
    driveFolder: path.join(dataFolder, 'drives'),
  }
  const intPos = answerIntPos(environment) as Record<string, (data: never, page: never) => unknown>
  const answers: Record<string, ((data: never, page: never) => unknown) | undefined> = {
    ...intPos,
    // The client answers at once, so that no test waits for the next poll.
    intpos_write: async (data, page) => {
      await intPos.intpos_write?.(data, page)
      void responder.look()
    },
    sitef_call: bridgeLibrary(card),
    flush_storage_data: () => {},
  }

  const ownShell = globalThis.shell ? null : startShell()
  const shell = globalThis.shell
  if (!shell) throw new Error('O teste não tem um shell.')
  const { request } = shell
  shell.request = async (name, data) => {
    const answer = answers[name]
    return answer ? answer(data as never, undefined as never) : request(name, data)
  }
  return {
    ...card,
    async close() {
      await card.close()
      shell.request = request
      ownShell?.close()
      rmSync(dataFolder, { recursive: true, force: true })
    },
  }
}

function bridgeLibrary(card: CardTerminal) {
  let library = card.loadLibrary()
  return async (request: SiTefRequest) => {
    const [name, ...fields] = FUNCTIONS[request.funcao] ?? []
    if (!name) return false
    const reply = await library.call([name, ...fields.map(field => String(request[field] ?? ''))])
    if (!library.hasCrashed(reply)) return name === 'Continua' ? reply : reply.retorno
    library = card.loadLibrary()
    await library.call(['Configura'])
    throw new Error('A biblioteca do TEF parou (139).')
  }
}
