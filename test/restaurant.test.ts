/** A waiter's pad and a cashier's counter on one Portal, with the kitchen's printer and the gate's folder. */

import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PortalCall } from '../standins/portal/controls'
import { openTerminal, type Terminal } from './terminal'

const PATIENT = { timeout: 30_000 }
const gate = mkdtempSync(path.join(tmpdir(), 'catraca-'))
let cashier: Terminal
let waiter: Terminal

const readGate = (comanda: string) => /EVENTO="(.)"/.exec(readFileSync(path.join(gate, `${comanda}.xml`), 'utf8'))?.[1]
const findComanda = async (number: string) =>
  (await cashier.portal.records('presale')).find(({ identificator }) => identificator === number)
const printed = async (terminal: Terminal) => (await terminal.printer.jobs()).flatMap(job => job.lines).join('\n')
const rest = (terminal: Terminal) => terminal.reach('HelperLoading', veil => !veil.show)

beforeAll(async () => {
  const presale = { active: true, ticketGateModel: 'henry', ticketGateDirName: gate, activeRemotePrinter: true }
  cashier = await openTerminal({ saleModel: 'SALEMODEL_TRADITIONAL', operator: 'sup', settings: { presale } })
  await cashier.portal.records('productionplace', [{ reference: 'cozinha', address: cashier.printer.address }])
  waiter = await openTerminal({
    portal: cashier.portal,
    saleModel: 'SALEMODEL_PRESALECOLLECTOR',
    settings: { presale: { active: true, ticketGateModel: '', activeRemotePrinter: false } },
  })
}, 180_000)
afterAll(async () => {
  await waiter?.close()
  await cashier?.close()
  rmSync(gate, { recursive: true })
})

test('the waiter opens a comanda on a pad held in one hand, and the kitchen hears of it', async () => {
  await waiter.see('3 produtos')
  await waiter.screenshot('collector-wide.png')
  await waiter.page.setViewport({ width: 360, height: 640 })
  await waiter.screenshot('collector-list.png')
  await waiter.click('Número')
  await waiter.type('30')
  await waiter.see("Comanda '30' não encontrada.")
  await waiter.press('Enter')
  await waiter.see('Comanda: 30')
  await rest(waiter)
  await waiter.screenshot('collector-products.png')

  await waiter.scan('7890000000999')
  await waiter.click('Ok')
  await waiter.reachStatus('STATUS_WAITING_PRODUCT')
  await waiter.click('Lanches')
  await waiter.click('HAMBURGUER')
  await waiter.see('Produto incluído com sucesso!')
  await rest(waiter)
  await waiter.click('Ver os produtos')
  await waiter.click('Mais HAMBURGUER')
  await waiter.see(/Total:\s*R\$\s*24,00/)
  await waiter.screenshot('collector-items.png')
  await waiter.click('Concluir')
  await waiter.see('2 produtos')
  await expect.poll(() => printed(cashier), PATIENT).toContain('2 x HAMBURGUER')
  await expect.poll(() => readGate('30'), PATIENT).toBe('C')
}, 120_000)

test('a juice and a can, added by the waiter and at the counter at once, are both charged, and the guest may leave', async () => {
  await cashier.action('MANAGE_PRESALE_DEFAULT')
  await cashier.see('SUCO')
  await cashier.press('ArrowDown')
  await cashier.see('ARROZ 5KG')
  await cashier.screenshot('comandas.png')
  await cashier.type('30')
  await cashier.see('HAMBURGUER')
  await cashier.press('Enter')
  await cashier.reachLines(1)

  await waiter.click('Opções de 30')
  await waiter.see('Efetuar fechamento')
  await waiter.screenshot('collector-menu.png')
  await waiter.click('Incluir produtos')
  await waiter.click('Pesquise pelo produto...')
  await waiter.type('108')
  await waiter.press('Enter')
  await expect.poll(async () => (await findComanda('30'))?.totalpresale, PATIENT).toBe(34)
  await rest(waiter)
  await waiter.page.setViewport({ width: 800, height: 1280 })
  await waiter.screenshot('collector-tablet.png')
  await waiter.click('Concluir')

  await cashier.scan('7891000000106')
  await cashier.reachLines(2)
  await cashier.action('FINISH_SALE')
  await cashier.click('Recarregar comanda')
  await cashier.see('SUCO')
  await cashier.screenshot('comanda-read-again.png')
  await cashier.reachLines(3)
  await rest(cashier)
  await cashier.action('FINISH_SALE')
  await cashier.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await cashier.click('DINHEIRO')
  await cashier.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await cashier.press('Enter')
  await expect
    .poll(() => cashier.rows('document'), PATIENT)
    .toMatchObject([{ total_document: 38.5, presale_identificator: '30' }])
  await expect.poll(() => findComanda('30'), PATIENT).toBeUndefined()
  await expect.poll(() => readGate('30'), PATIENT).toBe('L')
}, 120_000)

test('closing a comanda prints its bill, and the waiter merges two others', async () => {
  await waiter.page.setViewport({ width: 1366, height: 768 })
  await waiter.click('Opções de 12')
  await waiter.click('Efetuar fechamento')
  await waiter.click('Sim, fechar comanda')
  await waiter.see('comanda fechada')
  await expect.poll(() => printed(waiter), PATIENT).toMatch(/COMANDA[\s\S]*12[\s\S]*ARROZ 5KG[\s\S]*TOTAL +19,00/)

  await waiter.click('Unir comandas')
  await waiter.see('Comanda de origem')
  const [source, target] = await waiter.page.$$('.modal select')
  await source?.select('1')
  await target?.select('2')
  await waiter.screenshot('collector-merge.png')
  await waiter.click('Unir comandas')
  await waiter.see('Comandas unidas com sucesso!')
  expect([await findComanda('7'), (await findComanda('15'))?.totalpresale]).toEqual([undefined, 29.95])
}, 120_000)

test('where the shop wants a password, a dismissed waiter stays out and each change is sent once', async () => {
  const request = { servicerequestid: 'call', servicerequesttype: 'payment', servicerequestpeoplecount: 4 }
  await waiter.portal.records('presale', [{ idpresale: 'comanda-21', ...request }])
  await waiter.portal.settings({
    general: { activeSellerControl: true },
    presale: { requireSellerPassword: true },
  })
  await waiter.synchronize()
  await waiter.see('Mesa pediu fechamento (4 pessoas)')
  const before = (await waiter.portal.calls()).length
  const logIn = async (login: string, password: string) => {
    await waiter.click('Número')
    await waiter.type('21')
    await waiter.press('Enter')
    await waiter.see('Identificação do garçom')
    await rest(waiter)
    for (const text of [login, password]) {
      await waiter.type(text)
      await waiter.press('Enter')
    }
  }
  await waiter.click('Opções de 15')
  await waiter.click('Visualizar produtos')
  await waiter.click('Mais SUCO')
  await waiter.see('Identificação do garçom')
  await rest(waiter)
  await waiter.click('Cancelar')
  await logIn('beto', '7777')
  await waiter.see('Usuário inativo nesta loja. Peça para reativar no Portal ou no ERP.')
  await waiter.screenshot('collector-login.png')
  await waiter.click('Cancelar')
  await logIn('caio', '5555')
  await waiter.reachStatus('STATUS_WAITING_PRODUCT')

  await waiter.click('Mercearia')
  await waiter.click('ARROZ 5KG')
  await waiter.reach('SceneSale', sale => sale.selectedPreSale?.totalquantity === 1)
  await rest(waiter)
  await waiter.press('F2')
  await waiter.click('Mais ARROZ 5KG')
  await waiter.see(/Total:\s*R\$\s*20,00/)
  await waiter.click('Menos ARROZ 5KG')
  await waiter.see(/Total:\s*R\$\s*10,00/)
  await waiter.click('Menos ARROZ 5KG')
  await waiter.see('Deseja remover o produto ARROZ 5KG?')
  await waiter.click('Voltar')
  await waiter.reach('HelperDialog', ({ dialogs }) => dialogs.length === 0)
  await waiter.press('F4')
  await waiter.reachStatus('STATUS_LISTING_PRESALES')

  const isWrite = ({ path, fields }: PortalCall) =>
    /^\/presale\/(?!.*(list|count))/.test(path) && !JSON.stringify(fields).includes('ticketgateupdated')
  const writes = (await waiter.portal.calls()).slice(before).filter(isWrite)
  expect(writes.map(({ path }) => path.split('/').at(-1))).toEqual([
    'update',
    'insert',
    'incrase',
    'decrase',
    'notify-confirmation',
  ])
}, 120_000)
