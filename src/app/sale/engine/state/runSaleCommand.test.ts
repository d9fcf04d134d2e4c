/*
 * Lets commands overlap on one test sale and reads from the final product lines in which order
 * they ran. The slow helper copies the list before it waits, so overlapping runs would lose lines.
 * The cases cover queueing, acts nested in a command, joining by name, failure, and a command
 * whose sale was reset.
 */
import { expect, test } from 'vitest'
import type { AppThunk } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { resetSaleState } from './resetSaleState'
import { runSaleCommand } from './runSaleCommand'

/** Reads the lines, waits as for the database, and writes them back with one more: what loses lines when two overlap. */
const addSlowly = (idproduct: string): AppThunk<Promise<void>> =>
  runSaleCommand(async (dispatch, getState) => {
    const { productList } = getState().SceneSale
    await sleep(5)
    dispatch(updateSaleReducer({ productList: [...productList, makeLine({ idproduct })] }))
  })

test('quick entries come one after another, none lost', async () => {
  const { dispatch, sale } = await openTestSale()
  await Promise.all(['a', 'b', 'c', 'd'].map(product => dispatch(addSlowly(product))))
  expect(sale().productList.map(line => line.idproduct)).toEqual(['a', 'b', 'c', 'd'])
})

test('an act within a command is part of it; one that it leaves behind waits in line', async () => {
  const { dispatch, sale } = await openTestSale()
  let later: Promise<void> | undefined
  await dispatch(
    runSaleCommand(async inner => {
      await inner(addSlowly('inside'))
      // The timer fires once the command has returned, when its dispatch is no longer the running
      // one, so this act queues behind 'next'.
      setTimeout(() => {
        later = inner(addSlowly('afterwards'))
      }, 0)
    }),
  )
  await Promise.all([dispatch(addSlowly('next')), sleep(5)])
  await later
  expect(sale().productList.map(line => line.idproduct)).toEqual(['inside', 'next', 'afterwards'])
})

test('a second press joins the run that is under way, a failed one does not block the next', async () => {
  const { dispatch } = await openTestSale()
  let runs = 0
  const press = () =>
    dispatch(
      runSaleCommand(
        async () => {
          runs += 1
          await sleep(5)
          if (runs === 1) throw new Error('sem papel')
          return runs
        },
        { joinAs: 'finish' },
      ),
    )
  // The second press finds 'finish' still joinable and gets the same promise, so one throw rejects
  // both and runs stays 1.
  const [first, second] = await Promise.allSettled([press(), press()])
  expect([runs, first.status, second.status]).toEqual([1, 'rejected', 'rejected'])
  // The failed run took its name off the queue, so this press starts run 2.
  expect(await press()).toBe(2)
})

test('a command that outlives its sale neither holds up nor touches the next one', async () => {
  const { dispatch, sale } = await openTestSale()
  let answer = () => {}
  const slow = dispatch(
    runSaleCommand(async inner => {
      await new Promise<void>(resolve => {
        answer = resolve
      })
      await inner(updateSaleReducer({ productList: [makeLine({ idproduct: 'late' })] }))
    }),
  )
  await dispatch(resetSaleState())
  await dispatch(addSlowly('new customer'))
  // Answered only after the new customer's line is in: had the old command kept its place in line,
  // the entry before would never have ended.
  answer()
  await slow
  expect(sale().productList.map(line => line.idproduct)).toEqual(['new customer'])
})
