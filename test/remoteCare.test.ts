import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Feed, startFeed } from '../standins/feed/startFeed'
import { type Portal, startPortal } from '../standins/portal'
import { openTerminal, type Terminal } from './terminal'

const folder = mkdtempSync(path.join(tmpdir(), 'quenvar-care-'))
let feed: Feed
let portal: Portal
let terminal: Terminal

beforeAll(async () => {
  feed = await startFeed()
  portal = await startPortal()
  const [feedKey, diagnosticKey] = ['feed.pem', 'diagnostic.pem'].map(name => path.join(folder, name))
  writeFileSync(feedKey, feed.publicKey)
  writeFileSync(diagnosticKey, portal.diagnosticKey)
  terminal = await openTerminal({
    portal,
    operator: null,
    pace: 5,
    shellOptions: [`--feed=${feed.url}`, `--feed-key=${feedKey}`, `--diagnostic-key=${diagnosticKey}`],
    settings: {
      presale: { active: true, activeRemotePrinter: true },
      printer: { model: 'escpos', guillotine: false, maginBeforeCut: 1, maginAfterCut: 1 },
    },
  })
}, 180_000)
afterAll(async () => {
  await terminal?.close()
  await Promise.all([feed.close(), portal.close()])
  rmSync(folder, { recursive: true })
})

/** Queues a request and waits for the terminal's answer. */
async function ask(type: string, input: object) {
  const idrequest = await portal.requests({ type, input })
  const find = async () => (await portal.records('request')).find(row => row.idrequest === idrequest)
  await expect.poll(async () => (await find())?.status).toMatch(/completed|failed/)
  return find()
}

test('the back office prints bytes on the own printer and on a named one', async () => {
  const printer = { address: `localhost, ${terminal.printer.address}` }
  expect(await ask('printEscPos', { printer, content: 'G0BB5/8K' })).toMatchObject({ status: 'completed' })
  const jobs = await terminal.printer.jobs(2)
  const [content, twoLinesOfMargin] = ['1b4041e7ff0a', '1b33180a0a1b3302']
  expect(jobs.map(job => job.bytes.toString('hex'))).toEqual(Array(2).fill(content + twoLinesOfMargin))
})

test('a command of the Portal runs only with its signature', async () => {
  const command = 'window.ran = (window.ran ?? 0) + 1'
  const forged = { command, expires: '2999-01-01T00:00:00Z', signature: 'AAAA' }
  expect(await ask('executeJavascript', forged)).toMatchObject({ status: 'failed' })
  expect(await ask('executeJavascript', { command })).toMatchObject({ status: 'completed', output: '1' })
})

test('the console evaluates expressions and statements, though the page itself may not', async () => {
  await terminal.evaluate(`dispatch({ type: 'HELPER_COMMANDEXECUTER', data: { show: true } })`)
  const run = async (command: string) => {
    await terminal.evaluate(`dispatch({ type: 'HELPER_COMMANDEXECUTER', data: { command: '', result: '?' } })`)
    await terminal.click('Comando')
    await terminal.page.keyboard.sendCharacter(command)
    await terminal.click('Executar comando')
    await terminal.reach('HelperCommandExecuter', ({ result }) => result !== '?')
    return (await terminal.state('HelperCommandExecuter')).result
  }
  const users = await terminal.rows('user')
  expect(await run('const n = await db.user.count(); return n')).toBe(String(users.length))
  expect(await run("(window.runs = (window.runs ?? 0) + 1, JSON.parse('x'))")).toMatch(/^Unexpected token 'x'/)
  expect(await run('window.runs // quantas vezes')).toBe('1')
  expect(await run('const a = {}; a.a = a; return a')).toContain('"a": "[Circular]"')
  expect(await run('const a = 1')).toBe('')
  expect(await run('const = 1')).toMatch(/^Unexpected token/)
  expect(await run('typeof server.get')).toBe('function')
  expect(await run('{a: [1]}')).toBe('{\n  "a": [\n    1\n  ]\n}')
  await terminal.screenshot('console.png')
  await terminal.click('Voltar')

  // From a timer, since the pipe's own evaluation is exempt from the content policy.
  const pageEval = `new Promise(done => setTimeout(() => { try { done(eval('1')) } catch (error) { done(error.name) } }))`
  expect(await terminal.evaluate(pageEval)).toBe('EvalError')
})

test('an update waits after "Reiniciar depois", and the Portal has it installed once', async () => {
  const installed = path.join(folder, 'installed')
  await feed.publish('9.9.9', `#!/bin/sh\necho uma >> '${installed}'\n`)
  const icon = 'button[title="Verificar atualizações"]:enabled'
  await terminal.page.locator(icon).click()
  await terminal.see('Versão: 9.9.9')
  await terminal.screenshot('update.png')
  await terminal.click('Reiniciar depois')
  await terminal.page.waitForSelector('.UpdaterNotice', { hidden: true })
  await terminal.page.waitForSelector(icon)

  // The answer does not arrive, so the Portal still offers the request after the restart.
  await portal.script({ path: '/request/finished', status: 502, times: 1 })
  const idrequest = await portal.requests({ type: 'appUpdate', input: { mode: 'install' } })
  await expect.poll(() => existsSync(installed), { timeout: 60_000 }).toBe(true)
  await terminal.restart()

  const countPolls = async () => (await portal.calls('/request/verify-pending')).length
  const polls = await countPolls()
  await expect.poll(countPolls).toBeGreaterThan(polls + 2)
  const answers = (await portal.calls('/request/finished')).filter(call => call.fields.idrequest === idrequest)
  expect(answers.map(call => call.fields.output)).toEqual(Array(2).fill({ ok: 'true', status: 'reiniciando' }))
  expect(readFileSync(installed, 'utf8')).toBe('uma\n')
})
