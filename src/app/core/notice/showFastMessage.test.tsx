// @vitest-environment jsdom
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, test } from 'vitest'
import { createAppStore } from '@/core/store'
import { FastMessageContainer } from './FastMessageContainer'
import { showFastMessage } from './showFastMessage'

// The store gives the container its settings, since it reads the sale model from there.
test('five messages are shown at once, and a click closes one for the next', async () => {
  createRoot(document.body.appendChild(document.createElement('div'))).render(
    <Provider store={createAppStore()}>
      <FastMessageContainer />
    </Provider>,
  )
  const list = () => [...document.querySelectorAll<HTMLElement>('.Toastify__toast')]
  const read = () => list().map(({ textContent }) => textContent)
  // Rendering is not awaited, so the test waits for the container to be mounted before it sends
  // anything.
  await expect.poll(() => document.querySelector('.Toastify')).not.toBeNull()
  // Six messages meet the container's limit of five, so "6" waits in the queue until a toast
  // leaves.
  for (const text of '123456') showFastMessage(text)
  await expect.poll(read).toEqual([...'12345'])
  list()[0]?.click()
  await expect.poll(read).toEqual([...'23456'])
})
