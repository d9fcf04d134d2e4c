/*
 * Opens an operation for one client, first without its folder and then with it, and looks at which
 * logs are left after the first entry is written.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createTestEnvironment } from '../testing/createTestEnvironment'
import { createTestPage } from '../testing/createTestPage'
import { answerIntPos } from './intPosAnswers'

test('a client without its folder is refused; with it, only old dated logs are deleted', async () => {
  const environment = createTestEnvironment() // 14 November 2023
  const answers = answerIntPos(environment)
  const { page } = createTestPage()
  const open = async () => answers.intpos_open({ client: 'scope', operation: 'venda' }, page)
  await expect(open()).rejects.toThrow('Diretorio de integração não encontrado: C:/Tef_Dial')

  const logs = path.join(String(environment.driveFolder), 'c/Tef_Dial/Log')
  mkdirSync(logs, { recursive: true })
  for (const name of ['venda-20231030-101010.log', 'venda-20231105-101010.log', 'outro.log'])
    writeFileSync(path.join(logs, name), '')
  await open()
  // The first entry triggers the cleanup. Fourteen days before 14 November is 31 October, so the
  // log of 30 October goes and that of 5 November stays; `outro.log` carries no date and is kept.
  await answers.intpos_log({ client: 'scope', file: 'request', text: '000-000 = CRT' }, page)
  expect(readdirSync(logs).sort()).toEqual([
    'outro.log',
    'venda-20231105-101010.log',
    expect.stringMatching(/^venda-2023111\d-\d{6}\.log$/),
  ])
})
