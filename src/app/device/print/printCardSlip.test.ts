// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { createAppStore } from '@/core/store'
import { DEFAULT_SETTINGS } from '@/type/HelperSettings'
import { stubShell } from '../../../../standins/shell/stubShell'
import { printCardSlip } from './printCardSlip'

test('a slip keeps its lines and columns, and none of its commands', async () => {
  const jobs: string[] = []
  // Keeps the bytes of print jobs alone; other requests to the shell leave no trace in the list.
  stubShell(async (name: string, data: { bytes: string }) => void (name === 'print_raw' && jobs.push(data.bytes)))
  const printer = { ...DEFAULT_SETTINGS.printer, active: true, connection: 'network', address: '10.0.0.8' }
  const state = { HelperSettings: { ...DEFAULT_SETTINGS, printer } } as Parameters<typeof printCardSlip>[0]
  const slip = 'REDE MODELO\r\n\x1bp\x00\x19\xfaVALOR:    R$ 10,00\nCRÉDITO'
  // The blank slip and the null one must add no job, so the list below holds exactly one.
  for (const text of [slip, '  ', null]) await printCardSlip(state, createAppStore().dispatch, text)
  // The letter p may stay: without the ESC before it, it is plain text and starts no pulse.
  expect(jobs).toEqual([expect.stringMatching(/^REDE MODELO\np.*VALOR: {4}R\$ 10,00\nCREDITO/)])
  expect(jobs[0]).not.toContain('\x1bp')
})
