import { useEffect, useRef, useState } from 'react'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { sleep } from '@/helper/Function/sleep'
import { searchCustomers } from '@/payment/portal/searchCustomers'
import type { Customer } from '@/type/SceneSale'

const SHORTEST_TEXT = 3
const CUSTOMER_CODE = /^\d{1,8}$/
/** A telephone is dictated digit by digit: the search waits for a pause. */
const DELIVERY_PAUSE_MS = 300

interface Answer {
  /** What was searched for; null before the first answer. */
  text: string | null
  customers: Customer[]
  hasFailed: boolean
}

const NO_ANSWER: Answer = { text: null, customers: [], hasFailed: false }

/** The customers that the typed text finds. The last list stays until the next answer; an answer to an older text is dropped. */
export function useCustomerSearch(typed: string, isDelivery: boolean) {
  const [answer, setAnswer] = useState(NO_ANSWER)
  const running = useRef(Promise.resolve(NO_ANSWER))
  const text = isDelivery ? typed.trim() : typed
  const isSearched = text.length >= SHORTEST_TEXT || (isDelivery && CUSTOMER_CODE.test(text))

  useEffect(() => {
    if (!isSearched) {
      if (isDelivery) setAnswer(NO_ANSWER)
      return
    }
    let isLatest = true
    const search = async (): Promise<Answer> => {
      await sleep(isDelivery ? DELIVERY_PAUSE_MS : 0)
      if (!isLatest) return NO_ANSWER
      try {
        return { text, customers: await searchCustomers({ name: text }, { abortOnRepeat: true }), hasFailed: false }
      } catch (error) {
        if (!isLatest) return NO_ANSWER
        reportCaughtError('medium', 'customer-search', `Erro ao pesquisar cliente: ${getErrorMessage(error)}`, error)
        return { text, customers: [], hasFailed: true }
      }
    }
    running.current = search()
    void running.current.then(found => isLatest && setAnswer(found))
    return () => {
      isLatest = false
    }
  }, [text, isSearched, isDelivery])

  const isCurrent = answer.text === text
  return {
    customers: answer.customers,
    /** What stands there was found for an older text. */
    isSearching: isSearched && !isCurrent,
    waitForAnswer: () => running.current,
    isAnswered: isCurrent && !answer.hasFailed,
    hasFailed: isCurrent && answer.hasFailed,
  }
}
