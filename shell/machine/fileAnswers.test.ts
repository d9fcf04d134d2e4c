/*
 * Runs the file answers against real folders of a test environment that is made anew for every
 * test. The first tests follow a file through writing, reading, listing and deleting, and check
 * that order and bytes survive. The later ones check the refusals: paths that leave the product
 * folder, deletion of that folder itself, and unfit names or folders for the ticket gate.
 */
import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, describe, expect, test } from 'vitest'
import { createTestEnvironment, type TestEnvironment } from '../testing/createTestEnvironment'
import { readFiles } from '../testing/files'
import { answerFiles } from './fileAnswers'

const page = { emit: () => {}, onGone: () => () => {} }
let environment: TestEnvironment
let files: ReturnType<typeof answerFiles>
beforeEach(() => {
  environment = createTestEnvironment()
  files = answerFiles(environment)
})

test('a file is written with its folders, read again, listed and deleted', async () => {
  const path = 'log/2026-01-01/venda.log'
  expect(await files.read_file({ path }, page)).toBeNull()
  expect(await files.write_file({ path, text: 'ação' }, page)).toBe(join(environment.productFolder, path))
  expect(await files.read_file({ path }, page)).toBe('ação')
  const [entry] = (await files.list_folder({ path: 'log/2026-01-01' }, page)) ?? []
  // The size is in bytes: `ação` has four letters, but `ç` and `ã` take two bytes each in UTF-8,
  // which makes 6.
  expect(entry).toMatchObject({ name: 'venda.log', isFolder: false, size: 6 })
  expect(await files.delete_file({ path: 'log' }, page)).toBe(true)
  expect(await files.delete_file({ path: 'log' }, page)).toBe(false)
  expect(await files.list_folder({ path: 'log' }, page)).toBeNull()
})

test('lines appended at the same moment are all there, in their order', async () => {
  const lines = Array.from({ length: 50 }, (_, number) => `linha ${number}\n`)
  // The writes start together, without waiting for one another, so their order in the file rests
  // on the turns taken for each path.
  await Promise.all(lines.map(text => files.write_file({ path: 'dia.log', text, append: true }, page)))
  expect(readFiles(environment.productFolder)['dia.log']).toBe(lines.join(''))
})

test('bytes pass through as they are', async () => {
  // One character for each value from 0 to 255; in latin1 each is a single byte, where UTF-8 would
  // turn the upper half into two.
  const text = String.fromCharCode(...Array(256).keys())
  await files.write_file({ path: 'printer-0.txt', text, encoding: 'latin1' }, page)
  expect(readFileSync(join(environment.productFolder, 'printer-0.txt'), 'latin1')).toBe(text)
})

describe('nothing else of the machine can be touched', () => {
  // Climbing out by `..`, absolute paths of both systems, a network share and a null character.
  // Windows spellings must be refused on Unix too, where they could pass for plain relative names.
  const OUTSIDE = [
    '../settings.json',
    'log/../../x',
    '/etc/passwd',
    'C:/Windows/win.ini',
    'C:/Cliente/../Windows/x',
    'C:\\Cliente\\..\\x',
    '\\\\servidor\\pasta\\x',
    'C:/Cliente/Req/IntPos.001',
    'a\0b',
  ]
  for (const path of OUTSIDE) {
    test(JSON.stringify(path), async () => {
      // The path check of `read_file` throws before there is a promise; the async wrapper turns
      // that into a rejection that `rejects` can see.
      const read = async () => files.read_file({ path }, page)
      const write = async () => files.write_file({ path, text: 'x' }, page)
      await expect(read()).rejects.toThrow('fora das pastas do PDV')
      await expect(write()).rejects.toThrow('fora das pastas do PDV')
      await expect(async () => files.delete_file({ path }, page)).rejects.toThrow('fora das pastas do PDV')
    })
  }
  // These three pass the check for being inside the product folder, since they resolve to the
  // folder itself.
  for (const path of ['.', './', 'log/../']) {
    test(`the folder of a program itself stays: "${path}"`, async () => {
      await expect(async () => files.delete_file({ path }, page)).rejects.toThrow('não pode ser apagada')
    })
  }
})

test('the ticket gate gets its file under a plain name only', async () => {
  const folder = 'D:/catraca'
  // Drive `D:` is the folder `d` below `driveFolder`, so the gate's folder has to exist there
  // first.
  mkdirSync(`${environment.driveFolder}/d/catraca`, { recursive: true })
  await files.write_ticket_gate_file({ folder, name: '15', text: '<a/>' }, page)
  expect(readFiles(environment.driveFolder ?? '')).toEqual({ d: { catraca: { '15.xml': '<a/>' } } })
  for (const name of ['../15', 'a/b', 'a\\b', '', 'con', '.x', 'a:b']) {
    await expect(async () => files.write_ticket_gate_file({ folder, name, text: '' }, page)).rejects.toThrow()
  }
  // A folder that does not exist, a relative one and an empty one are refused with the same
  // message.
  for (const missing of ['D:/catraca/velha', 'catraca', '']) {
    await expect(async () =>
      files.write_ticket_gate_file({ folder: missing, name: '15', text: '' }, page),
    ).rejects.toThrow('não existe')
  }
})
