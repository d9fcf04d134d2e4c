/*
 * Seeds triggers that differ in store, status, place and readability, runs those for one place and
 * checks which links were requested.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { DocumentTriggerRecord } from '@/type/database'
import { runDocumentTriggers } from './documentTriggers'

// The stubbed fetch is global and would otherwise leak into later tests.
afterEach(() => vi.unstubAllGlobals())

/**
 * The defaults describe a trigger that fires, so each record below spoils or narrows just the
 * field that its name tells of.
 */
const makeTrigger = (name: string, fields: Partial<DocumentTriggerRecord> = {}): Partial<DocumentTriggerRecord> => ({
  iddocumenttrigger: name,
  status: 'active',
  triggerlocation: 'after-finalize-sale',
  actiontype: 'execute-external-link',
  actionvalue: JSON.stringify({ method: 'post', url: `https://loja.example/${name}` }),
  ...fields,
})

test('the links of this store are called, whatever stands beside them', async () => {
  const { dispatch } = await openTestSale({
    settings: { store: { portalReference: '7' } },
    records: {
      documenttrigger: [
        makeTrigger('a-unreadable', { actionvalue: '{url:' }),
        makeTrigger('b-other-store', { store_reference: '8' }),
        makeTrigger('c-this-store', { store_reference: '7' }),
        makeTrigger('d-every-store'),
        makeTrigger('e-off', { status: 'inactive' }),
        makeTrigger('f-elsewhere', { triggerlocation: 'before-sale' }),
      ],
    },
  })
  // A fresh Response lets the call succeed without a network.
  const call = vi.fn(async (_url: string, _options: RequestInit) => new Response())
  vi.stubGlobal('fetch', call)
  await dispatch(runDocumentTriggers('after-finalize-sale'))
  // Other requests may pass through the same stub, so the shop's host picks out the trigger calls.
  // The expected POST also proves that the stored lower-case method is raised.
  const links = call.mock.calls.filter(([url]) => url.includes('loja.example'))
  expect(links.map(([url, { method }]) => `${method} ${url.split('/').at(-1)}`)).toEqual([
    'POST c-this-store',
    'POST d-every-store',
  ])
})
