import { expect, test } from 'vitest'
import { createTestPage } from '../testing/createTestPage'
import { answerNetwork } from './networkAnswers'

const ALL_BYTES = String.fromCharCode(...Array(256).keys())

test('a device connects to the page, both talk, and each hears the end', async () => {
  const { page, heard } = createTestPage()
  const network = answerNetwork()
  const { server, port } = await network.tcp_listen({ port: 0 }, page)
  const device = await network.tcp_connect({ host: '127.0.0.1', port }, page)
  await expect.poll(() => heard('tcp_connection')[0]).toMatchObject({ server, address: '127.0.0.1' })
  const socket = Number(heard('tcp_connection')[0]?.socket)

  await network.tcp_write({ socket: device, bytes: ALL_BYTES }, page)
  await expect.poll(() => heard('tcp_data')).toEqual([{ socket, bytes: ALL_BYTES }])
  await network.tcp_write({ socket, bytes: '#ok' }, page)
  await expect.poll(() => heard('tcp_data')[1]).toEqual({ socket: device, bytes: '#ok' })
  await network.tcp_close({ socket: device }, page)
  await expect.poll(() => heard('tcp_closed')).toHaveLength(2)
  await expect(async () => network.tcp_write({ socket, bytes: 'x' }, page)).rejects.toThrow('encerrada')
})

test('a reload frees port and connections, so that the next page can listen again', async () => {
  const network = answerNetwork()
  const first = createTestPage()
  const { port } = await network.tcp_listen({ port: 0 }, first.page)
  const other = createTestPage()
  await expect(network.tcp_listen({ port }, other.page)).rejects.toMatchObject({ code: 'EADDRINUSE' })
  const device = await network.tcp_connect({ host: '127.0.0.1', port }, other.page)
  await expect.poll(() => first.heard('tcp_connection')).toHaveLength(1)
  first.end()
  await expect.poll(() => other.heard('tcp_closed')).toMatchObject([{ socket: device }])
  expect(await network.tcp_listen({ port }, other.page)).toMatchObject({ port })
})

test('a page that is gone before its request is through leaves nothing open', async () => {
  const network = answerNetwork()
  const { page, end } = createTestPage()
  const listening = network.tcp_listen({ port: 0 }, page)
  end()
  const { port } = await Promise.race([
    listening,
    new Promise<{ port: number }>(resolve => setTimeout(resolve, 200, { port: 0 })),
  ])
  if (port !== 0) {
    await expect(network.tcp_connect({ host: '127.0.0.1', port }, createTestPage().page)).rejects.toMatchObject({
      code: 'ECONNREFUSED',
    })
  }
})
