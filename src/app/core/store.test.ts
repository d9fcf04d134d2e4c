/*
 * Drives real stores through the slices' `updateReducer` actions and reads the outcome from the
 * state. Each test makes its own store, so nothing carries over between them. The later tests
 * cover rules by which one field of an action changes others, even fields named in that same
 * action.
 */
import { expect, test } from 'vitest'
import { HelperCashierMovement } from '@/core/slices/HelperCashierMovement'
import { SceneIFoodManager } from '@/core/slices/SceneIFoodManager'
import { SceneInitialSetting } from '@/core/slices/SceneInitialSetting'
import { SceneLogin } from '@/core/slices/SceneLogin'
import { createAppStore } from './store'

test('an action that no slice knows leaves the very same state', () => {
  const store = createAppStore()
  const before = store.getState()
  store.dispatch({ type: 'NOPE' })
  // `toBe` compares identity: `combineReducers` returns the old object when no slice changed, and
  // that keeps selectors from seeing a change.
  expect(store.getState()).toBe(before)
  expect(Object.keys(before)).toHaveLength(26)
})

test('fields that an action does not name keep their values', () => {
  const store = createAppStore()
  store.dispatch(SceneLogin.updateReducer({ login: 'ana', loginError: 'Campo obrigatório!' }))
  store.dispatch(SceneLogin.updateReducer({ loginError: '' }))
  expect(store.getState().SceneLogin).toMatchObject({ login: 'ana', loginError: '' })
})

test('the terminal is named after its number until the operator names it', () => {
  const store = createAppStore()
  const nickname = () => store.getState().SceneInitialSetting.terminalNickname
  store.dispatch(SceneInitialSetting.updateReducer({ terminalNumber: 2 }))
  // While the terminal has no name of its own, a number in the action wins over a nickname beside
  // it: 3 with 'Outro' gives 'Terminal 3'.
  store.dispatch(SceneInitialSetting.updateReducer({ terminalNumber: 3, terminalNickname: 'Outro' }))
  expect(nickname()).toBe('Terminal 3')
  store.dispatch(SceneInitialSetting.updateReducer({ terminalNickname: 'Caixa da frente' }))
  store.dispatch(SceneInitialSetting.updateReducer({ terminalNumber: 4 }))
  expect(nickname()).toBe('Caixa da frente')
})

test('another filter leaves no order selected', () => {
  const store = createAppStore()
  const order = { idifoodorder: 'a', created: new Date(), status: 'PLACED' }
  const selected = () => store.getState().SceneIFoodManager.selectedIFoodOrder
  // The filter changes in this action, so the order sent with it is dropped. Sent again, the same
  // filter is no change and the selection stands.
  store.dispatch(SceneIFoodManager.updateReducer({ orderListFilterStatus: 'PLACED', selectedIFoodOrder: order }))
  expect(selected()).toBeNull()
  store.dispatch(SceneIFoodManager.updateReducer({ orderListFilterStatus: 'PLACED', selectedIFoodOrder: order }))
  expect(selected()).toBe(order)
})

test('each answer about a cash movement leads on and forgets the later ones', () => {
  const store = createAppStore()
  const answer = (data: Parameters<typeof HelperCashierMovement.updateReducer>[0]) => {
    store.dispatch(HelperCashierMovement.updateReducer(data))
    return store.getState().HelperCashierMovement
  }
  expect(answer({ moveType: 'out' }).stepActiveIndex).toBe(1)
  expect(answer({ operation: 'bleed' }).stepActiveIndex).toBe(2)
  expect(answer({ paymentMethodIndex: 0 })).toMatchObject({ stepActiveIndex: 3, inputIsPristine: true })
  expect(answer({ amount: 50 }).inputIsPristine).toBe(false)
  // Going back to an earlier question discards what came after it: the 70 sent along ends as 0,
  // and the step falls from 3 to 2.
  expect(answer({ operation: 'expense', amount: 70 })).toMatchObject({
    stepActiveIndex: 2,
    amount: 0,
    paymentMethodIndex: null,
    inputIsPristine: true,
  })
  expect(answer({ moveType: 'in' })).toMatchObject({ stepActiveIndex: 1, operation: null })
})
