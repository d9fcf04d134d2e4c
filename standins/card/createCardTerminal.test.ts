/*
 * Checks that charges outlive the card terminal that made them when it is given a file.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createCardTerminal } from './createCardTerminal'

test('with a file the bank knows the cards of an earlier run', () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'quenvar-bank-'))
  // Each call builds a new terminal from the same file, so 10 + 20 = 30 needs both charges stored.
  const open = () => createCardTerminal({ file: path.join(folder, 'bank.json') })
  try {
    const first = open().chargeBefore(10)
    const second = open().chargeBefore(20)
    expect(second).not.toBe(first)
    expect(open().charged()).toBe(30)
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
})
