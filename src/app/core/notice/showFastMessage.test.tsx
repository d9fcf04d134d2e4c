// @vitest-environment jsdom
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { toast } from 'react-toastify'
import { expect, test } from 'vitest'
import { createAppStore } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'
import { FastMessageContainer } from './FastMessageContainer'
import { showFastMessage } from './showFastMessage'

test('a message takes the place of the one before it, and is read although that is just leaving', async () => {
  createRoot(document.body.appendChild(document.createElement('div'))).render(
    <Provider store={createAppStore()}>
      <FastMessageContainer />
    </Provider>,
  )
  const readStanding = () => [...document.querySelectorAll('.Toastify__toast')].map(({ textContent }) => textContent)
  const readTimer = () => document.querySelector<HTMLElement>('[role=progressbar]')?.style.animationPlayState
  const show = (code: string) => showFastMessage(`Não entrou: ${code}`, 'warning', 5000, 'lost')
  await expect.poll(() => document.querySelector('.Toastify')).not.toBeNull()
  show('101')
  await expect.poll(readStanding).toEqual(['Não entrou: 101'])
  show('103')
  await sleep(0)
  expect(readStanding()).toEqual(['Não entrou: 103'])
  expect(readTimer()).toBe('running')

  toast.dismiss()
  await expect.poll(readStanding).toEqual([])
  show('108')
  await expect.poll(readStanding).toEqual(['Não entrou: 108'])
  show('109')
  await expect.poll(readStanding).toEqual(['Não entrou: 109'])
})
