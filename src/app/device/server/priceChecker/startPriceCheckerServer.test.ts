/*
 * Runs the server against a simulated device over a real local port, with a test shell and a test
 * counter. The tests cover the order of replies, the silence timers, restarting on the same port
 * and the reading of the port setting. The state of the terminals is shared by the module, so the
 * tests also check what a stop leaves in it.
 */
import { expect, onTestFinished, test } from 'vitest'
import { startDeviceServer } from '@/device/server/startDeviceServer'
import { db } from '@/helper/Database/database'
import { openCounter } from '@/sale/item/counterFixture'
import { findFreePort } from '../../../../../standins/findFreePort'
import { connectPriceChecker } from '../../../../../standins/priceChecker/connectPriceChecker'
import { startShell } from '../../../../../standins/shell/startShell'
import { handlePriceCheckerTerminalConnection } from './handlePriceCheckerTerminalConnection'
import { getPriceCheckerTerminalState } from './PriceCheckerTerminalState'
import { getPriceCheckerPort, startPriceCheckerServer } from './startPriceCheckerServer'

const LATA = '#REFRIGERANTE LATA   |R$ 4,50'
const QUEIJO = '#QUEIJO PRATO        |R$ 39,90'

/**
 * Each server and device started here is closed when its test finishes, even after a failed
 * expectation. A connection counts as ready only once the greeting and the identification have
 * been answered.
 */
async function openShop() {
  const counter = await openCounter({ settings: { balance: { parseLabel: true } } })
  onTestFinished(startShell().close)
  const port = await findFreePort()
  const connect = async () => {
    const device = await connectPriceChecker(port)
    onTestFinished(device.close)
    expect(await device.read()).toBe('#ok')
    expect(await device.ask('#SC501|1.2')).toBe('#alwayslive')
    return device
  }
  const serve = () => {
    const stop = counter.dispatch(startPriceCheckerServer(String(port)))
    onTestFinished(stop)
    return stop
  }
  return { ...counter, port, connect, serve }
}

test('queries are answered in their order, and what is no query is not answered', async () => {
  const { serve, connect } = await openShop()
  serve()
  const device = await connect()
  // Sent at once, so only the queue can keep the replies in order. The scale label gives the
  // cheese; "live", the repeated model, the acknowledgement and the blank message give nothing;
  // 00101 finds the product of 101. No "#" follows the final 45, so it is answered only after the
  // trailing delay.
  device.send('#2000045005006#live#SC501|1.2#macaddr_OK#00101#104#105#ABC# #45')
  for (const reply of [QUEIJO, LATA, '#DIVERSOS            |SEM PRECO', '#nfound', '#nfound', QUEIJO]) {
    expect(await device.read()).toBe(reply)
  }
  const { terminals, lastCode, lastTerminal } = getPriceCheckerTerminalState()
  expect(terminals).toEqual([{ id: lastTerminal, address: expect.stringMatching(/^127.0.0.1:/), model: 'SC501|1.2' }])
  expect(lastCode).toBe('45')

  // A lookup that fails must still answer the device, here for a code that was found before.
  db.close()
  expect(await device.ask('#101#')).toBe('#nfound')
})

test('one silence asks whether the device lives, the second closes', async () => {
  const { port, getState } = await openShop()
  onTestFinished(
    startDeviceServer(port, {
      onListening: () => {},
      onFailure: () => {},
      onConnection: connection => handlePriceCheckerTerminalConnection(connection, { getState, keepAliveMs: 500 }),
    }),
  )
  const device = await connectPriceChecker(port)
  // The device leaves the first question unanswered until it has been read, then sends "#live".
  // That restarts the count, so the next thing it receives is a second question and not the end of
  // the connection.
  expect([await device.read(), await device.read(), await device.ask('#live')]).toEqual(['#ok', '#live?', '#live?'])
  await expect.poll(device.isConnected).toBe(false)
})

test('a restart closes the connections and finds its port free; a taken port is told', async () => {
  const { serve, connect, listTold } = await openShop()
  const stop = serve()
  const old = await connect()
  stop()
  expect(getPriceCheckerTerminalState()).toMatchObject({ listening: false, port: null, terminals: [] })
  // Started without waiting for the stop to finish: the new server must take its turn after the
  // port is given back. The empty list of dialogs below proves that it did.
  serve()
  await expect.poll(old.isConnected).toBe(false)
  expect(await (await connect()).ask('#101')).toBe(LATA)
  expect(listTold()).toEqual([])

  // The previous server is still running here, so this one finds the port taken.
  serve()
  await expect.poll(() => listTold()[0]?.text).toContain('A porta já está em uso')
  expect(getPriceCheckerTerminalState().error).toContain('EADDRINUSE')
})

test('a setting that is no port means 6500', () => {
  expect([70_000, 'porta', 0, 1.5, '6501'].map(getPriceCheckerPort)).toEqual([6500, 6500, 6500, 6500, 6501])
})
