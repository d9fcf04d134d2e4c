/*
 * Checks which addresses `openExternalUrl` passes on to the desktop shell.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type ShellStandIn, startShell } from '../../../../standins/shell/startShell'
import { openExternalUrl } from './appWindow'

let shell: ShellStandIn
beforeEach(() => {
  shell = startShell()
})
afterEach(() => shell.close())

test('only web pages are opened, whatever a marketplace answers', () => {
  // The first two parse as URLs but have another protocol; 'calc.exe' and the empty text don't
  // parse at all.
  for (const address of ['javascript:alert(1)', 'file:///etc/passwd', 'calc.exe', '', 'https://loja.com/?a=1']) {
    openExternalUrl(address)
  }
  // The whole list is compared, so a message for any refused address fails the test.
  expect(shell.messages).toEqual([{ name: 'open_external_url', data: { url: 'https://loja.com/?a=1' } }])
})
