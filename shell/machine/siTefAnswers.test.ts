import { fork } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { createTestEnvironment } from '../testing/createTestEnvironment'
import { createTestPage } from '../testing/createTestPage'
import { answerSiTef } from './siTefAnswers'

/** Counts its calls, and dies when it is told to, as a library of a card terminal may. */
const LIBRARY = `let calls = 0
process.on('message', ({ id, request }) => {
  if (request.funcao === 'morrer') process.abort()
  if (request.funcao === 'recusar') process.send({ id, error: 'recusado' })
  else process.send({ id, data: ++calls })
})`

test('the library keeps its state between calls; one that died fails what waited and is bound anew', async () => {
  const file = path.join(createTestEnvironment().productFolder, 'library.cjs')
  writeFileSync(file, LIBRARY)
  const { sitef_call, stop } = answerSiTef('', '', () =>
    fork(file, { execArgv: [], stdio: ['ignore', 'ignore', 'ignore', 'ipc'] }),
  )
  onTestFinished(() => void stop())
  const call = async (funcao: string) => sitef_call({ funcao }, createTestPage().page)
  expect([await call('x'), await call('x')]).toEqual([1, 2])
  await expect(call('recusar')).rejects.toThrow('recusado')
  await expect(call('morrer')).rejects.toThrow(/A biblioteca do TEF parou \((SIGABRT|134)\)/)
  expect(await call('x')).toBe(1)
})

test('without the library the request fails with its name', async () => {
  const { sitef_call, stop } = answerSiTef(createTestEnvironment().programDataFolder, '')
  onTestFinished(() => void stop())
  await expect(async () => sitef_call({ funcao: 'preparar' }, createTestPage().page)).rejects.toThrow(
    'Não foi possível carregar a biblioteca CliSiTef64I nos diretórios especificados.',
  )
})

test('a library that blocks is ended, and its successor is configured before it confirms anything', async () => {
  const file = path.join(createTestEnvironment().productFolder, 'library.cjs')
  writeFileSync(
    file,
    `const heard = []
process.on('message', ({ id, request: { funcao } }) => {
  heard.push(funcao)
  if (!funcao.startsWith('Continua')) process.send({ id, data: funcao.startsWith('Configura') ? 0 : heard })
})`,
  )
  const start = () => fork(file, { execArgv: [], stdio: ['ignore', 'ignore', 'ignore', 'ipc'] })
  const { sitef_call, stop } = answerSiTef('', '', start, { step: 50, other: 30_000 })
  onTestFinished(() => void stop())
  const call = async (funcao: string) => sitef_call({ funcao }, createTestPage().page)
  await call('ConfiguraIntSiTefInterativoEx')
  await expect(call('ContinuaFuncaoSiTefInterativo')).rejects.toThrow('não respondeu a tempo')
  expect(await call('Finaliza')).toEqual(['ConfiguraIntSiTefInterativoEx', 'Finaliza'])
})
