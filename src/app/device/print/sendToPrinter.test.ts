// @vitest-environment jsdom
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { renderCode128 } from '@/helper/Function/renderCode128'
import { DEFAULT_SETTINGS } from '@/type/HelperSettings'
import { answerPrinters } from '../../../../shell/machine/printerAnswers'
import { createTestEnvironment } from '../../../../shell/testing/createTestEnvironment'
import { createTestPage } from '../../../../shell/testing/createTestPage'
import { stubDevice } from '../../../../standins/android/stubDevice'
import { startPrinter } from '../../../../standins/printer'
import { stubShell } from '../../../../standins/shell/stubShell'
import { PrintBuilder } from './PrintBuilder'
import { sendToPrinter } from './sendToPrinter'

const printer = (fields: object) => ({ ...DEFAULT_SETTINGS.printer, ...fields })

/** The machine behind the window, as far as printers go. */
function openMachine() {
  const environment = createTestEnvironment()
  const { print_raw } = answerPrinters(environment, '')
  const { page } = createTestPage()
  // Only raw printing reaches the machine's own code; any other request is answered with
  // undefined.
  const request = async (name: string, data: unknown) =>
    name === 'print_raw' ? print_raw(data as Parameters<typeof print_raw>[0], page) : undefined
  stubShell(request)
  return environment
}

test('printouts for a printer that is still starting arrive once each', async () => {
  openMachine()
  const { port, close } = await startPrinter()
  // Opening and closing a printer first yields a port number on which nothing listens, so
  // connections are refused until it starts again below.
  await close()
  const settings = printer({ connection: 'network', address: `127.0.0.1:${port}` })
  // The jobs are under way before the printer is back. Each is tried up to five times with half a
  // second between, which leaves about two seconds for the start.
  const jobs = ['gaveta', 'cupom', 'vale-troca'].map(text => sendToPrinter(text, settings))
  const started = await startPrinter({ port })
  onTestFinished(started.close)
  await Promise.all(jobs)
  // Sorted because the three jobs retry independently, so their order of arrival is not part of
  // the promise.
  expect((await started.jobs(3)).map(({ bytes }) => String(bytes)).sort()).toEqual(['cupom', 'gaveta', 'vale-troca'])
})

test('a port takes the bytes; one that is missing, or no port at all, is a failed print', async () => {
  const { driveFolder } = openMachine()
  // An ordinary file named com1 in the machine's drive folder plays the port, so the bytes written
  // can be read back.
  const port = path.join(driveFolder ?? '', 'com1')
  mkdirSync(path.dirname(port), { recursive: true })
  writeFileSync(port, '')
  await sendToPrinter('\x1bGcupom', printer({ address: 'com1' }))
  // The ESC arrives untouched and nothing follows the text: margin and cut are added by
  // printContent, not here.
  expect(readFileSync(port, 'latin1')).toBe('\x1bGcupom')
  // A valid name without a file behind it fails in the write itself. The error counts because it
  // arrives within the pause that printOnPort waits.
  await expect(sendToPrinter('cupom', printer({ address: 'com2' }))).rejects.toThrow('ENOENT')
  // This name fails the check in isPrinterPort, before the shell is asked for anything.
  await expect(sendToPrinter('cupom', printer({ address: 'com1 & del' }))).rejects.toThrow('inválida')
})

test('an inkjet printer gets a page of text with its codes drawn', async () => {
  const request = vi.fn(async (_name: string, _data: { html: string }) => {})
  stubShell(request)
  const inkjet = printer({ model: 'inkjet', address: 'HP' })
  const builder = new PrintBuilder({ printer: inkjet })
  await sendToPrinter(`Pão <b>\n${builder.barcode('*00000123*')}:qrcode:x\n`, inkjet)
  // sendToPrinter does not wait for an inkjet page, so the request may come after it has resolved.
  await expect.poll(() => request).toHaveBeenCalled()
  const [name, { html }] = request.mock.calls[0] ?? ['', { html: '' }]
  expect(name).toBe('print_page')
  expect(html).toContain('Pão &lt;b&gt;\n<svg ')
  // The asterisks around the number are gone before it is drawn, so the expected code is that of
  // 00000123 alone.
  expect(html).toContain(`${renderCode128('00000123')}\n`)
  expect(html).toMatch(/\n<img src="data:image\/png;base64,[^"]+" style="width: 35mm">\n<\/pre>$/)
})

/** An Android terminal that notes what its plugins are asked. */
function openAndroid() {
  const calls: unknown[][] = []
  const createPlugin = (plugin: string) =>
    new Proxy(
      {},
      {
        // Answers to whatever method name is asked for with a function that notes plugin, method
        // and arguments, so an unexpected call shows up in the list too.
        get:
          (_, call) =>
          async (...data: unknown[]) =>
            void calls.push([plugin, call, ...data]),
      },
    )
  stubDevice({ createPlugin })
  onTestFinished(() => {
    vi.unstubAllGlobals()
  })
  return calls
}

test('an Android terminal prints through the plugin of its maker', async () => {
  const calls = openAndroid()
  const print = (connection: string, address: string, content = 'cupom') =>
    sendToPrinter(content, printer({ connection, address }))
  await print('bluetooth', '')
  // An IPv4 address outweighs the connection setting: this one goes out over the network on port
  // 9100, although it says manufacturer.
  await print('manufacturer', '10.0.0.9')
  await print('manufacturer', 'GPOS')
  await print('manufacturer', 'sunmi')
  await print('manufacturer', 'clover')
  // The first job on this device sends an empty text ahead of the content; the next one does not.
  // That flag lives in the module, so an earlier Elgin job in this file would change the expected
  // calls.
  await print('manufacturer', 'm10')
  await print('manufacturer', 'm10', ':qrcode:x\n')
  expect(calls).toEqual([
    ['ThermalPrinter', 'printBluetooth', '', 'cupom'],
    ['ThermalPrinter', 'printTcp', '10.0.0.9', 9100, 'cupom'],
    ['GertecGPOS', 'printEscPos', 'cupom'],
    ['Sunmi', 'printEscPos', 'cupom'],
    ['SiTefClover', 'printText', { text: 'cupom' }],
    ['ElginM10', 'DirectIO', ''],
    ['ElginM10', 'DirectIO', 'cupom'],
    ['ElginM10', 'printHybrid', ':qrcode:x\n'],
  ])
  // A port name is no built-in device, so the job is rejected and no plugin is called.
  await expect(print('manufacturer', 'com1')).rejects.toThrow('Configuração de impressora Android inválida.')
})
