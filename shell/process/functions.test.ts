import { existsSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createTestEnvironment, IS_UNIX } from '../testing/createTestEnvironment'
import { isApplicationControlBlock, loadDll, requireNative } from './functions'

for (const { text, isBlock } of [
  { text: 'Erro 4551: bloqueado', isBlock: true },
  { text: 'uma política de CONTROLE DE APLICATIVO bloqueou', isBlock: true },
  { text: 'An Application Control policy has blocked this file', isBlock: true },
  { text: 'código 145510', isBlock: false },
  { text: 'Cannot find module', isBlock: false },
]) {
  test(`"${text}" is ${isBlock ? '' : 'not '}a block`, () => {
    expect([isApplicationControlBlock(new Error(text)), isApplicationControlBlock(text)]).toEqual([isBlock, isBlock])
  })
}

test('a blocked module says what the operator can do; another failure stays as it is', () => {
  const { productFolder } = createTestEnvironment()
  const [blocked, broken] = ['blocked.cjs', 'broken.cjs'].map(name => path.join(productFolder, name)) as [
    string,
    string,
  ]
  writeFileSync(blocked, `throw new Error('error 4551')`)
  writeFileSync(broken, `throw new Error('outro')`)
  expect(() => requireNative(blocked)).toThrow(/^O Windows bloqueou um componente do PDV .*blocked\.cjs: error 4551\)$/)
  expect(() => requireNative(broken)).toThrow(/^outro$/)
})

/** A library that every such system has, under the name of a device's. */
const SYSTEM_LIBRARY = '/lib/x86_64-linux-gnu/libc.so.6'
const FUNCTIONS = {
  abs: { result: 'int', arguments: ['int'] },
  time: { result: 'long', arguments: ['long*'] },
  strcpy: { result: 'pointer', arguments: ['pointer', 'string'] },
} as const

test.runIf(IS_UNIX && existsSync(SYSTEM_LIBRARY))(
  'a library that support installed is found, and fills what it is given',
  () => {
    const { programDataFolder } = createTestEnvironment()
    mkdirSync(path.join(programDataFolder, 'QuenvarPDV'), { recursive: true })
    symlinkSync(SYSTEM_LIBRARY, path.join(programDataFolder, 'QuenvarPDV', 'visor.so'))
    const library = loadDll('visor', FUNCTIONS, programDataFolder)
    const [cell, buffer] = [[0], Buffer.alloc(20)]
    expect(library.abs(-5)).toBe(5)
    expect(library.time(cell)).toBe(cell[0])
    library.strcpy(buffer, 'Aprovado')
    expect(buffer.toString().replaceAll('\0', '')).toBe('Aprovado')
  },
)

test('a library in neither folder fails with its name', () => {
  const { programDataFolder } = createTestEnvironment()
  expect(() => loadDll('sk_access', FUNCTIONS, programDataFolder)).toThrow(
    'Não foi possível carregar a biblioteca sk_access nos diretórios especificados.',
  )
})
