/*
 * Runs the TCP answers against real sockets on the loopback address, with a test page whose
 * heard() lists the events it was sent. The tests follow a connection from listening through data
 * in both directions to its close, then a page that ends while its server is open, and one that
 * ends while the listening is still under way. Asking for port 0 lets the system pick a free port,
 * so the real one is read from the answer.
 */
import { once } from 'node:events'
import { expect, test } from 'vitest'
import { createTestPage } from '../testing/createTestPage'
import { answerNetwork, connect } from './networkAnswers'

/**
 * Each byte value once: latin1 keeps one character per byte, while UTF-8 would turn everything
 * from 128 up into two bytes.
 */
const ALL_BYTES = String.fromCharCode(...Array(256).keys())

test('a device connects to the page, both talk, and each hears the end', async () => {
  const { page, heard } = createTestPage()
  const network = answerNetwork()
  const { server, port } = await network.tcp_listen({ port: 0 }, page)
  const device = await connect('127.0.0.1', port)
  await expect.poll(() => heard('tcp_connection')[0]).toMatchObject({ server, address: '127.0.0.1' })
  const socket = Number(heard('tcp_connection')[0]?.socket)

  device.write(ALL_BYTES, 'latin1')
  await expect.poll(() => heard('tcp_data')).toEqual([{ socket, bytes: ALL_BYTES }])
  await network.tcp_write({ socket, bytes: '#ok' }, page)
  expect(String(await once(device, 'data'))).toBe('#ok')
  await network.tcp_close({ socket }, page)
  // resume() discards what is still unread, which would otherwise hold back the 'close'.
  await once(device.resume(), 'close')
  await expect.poll(() => heard('tcp_closed')).toMatchObject([{ socket }])
  // tcp_write throws at once for an unknown socket; the async wrapper makes a rejection of that.
  await expect(async () => network.tcp_write({ socket, bytes: 'x' }, page)).rejects.toThrow('encerrada')
})

test('a reload frees port and connections, so that the next page can listen again', async () => {
  const network = answerNetwork()
  const first = createTestPage()
  const { port } = await network.tcp_listen({ port: 0 }, first.page)
  const other = createTestPage()
  await expect(network.tcp_listen({ port }, other.page)).rejects.toMatchObject({ code: 'EADDRINUSE' })
  const device = await connect('127.0.0.1', port)
  await expect.poll(() => first.heard('tcp_connection')).toHaveLength(1)
  first.end()
  await once(device.resume(), 'close')
  expect(await network.tcp_listen({ port }, other.page)).toMatchObject({ port })
})

test('a page that is gone before its request is through leaves nothing open', async () => {
  const network = answerNetwork()
  const { page, end } = createTestPage()
  const listening = network.tcp_listen({ port: 0 }, page)
  end()
  // The listening may stay unanswered once its page is gone, so after 200 ms port 0 stands for "no
  // server". If a port does come back, nothing may accept on it any more.
  const { port } = await Promise.race([
    listening,
    new Promise<{ port: number }>(resolve => setTimeout(resolve, 200, { port: 0 })),
  ])
  if (port !== 0) {
    await expect(connect('127.0.0.1', port)).rejects.toMatchObject({
      code: 'ECONNREFUSED',
    })
  }
})
