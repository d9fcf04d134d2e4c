import { useEffect, useState } from 'react'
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
  const text = isDelivery ? typed.trim() : typed
  const isSearched = text.length >= SHORTEST_TEXT || (isDelivery && CUSTOMER_CODE.test(text))

  useEffect(() => {
    if (!isSearched) {
      if (isDelivery) setAnswer(NO_ANSWER)
      return
    }
    let isLatest = true
    const search = async () => {
      await sleep(isDelivery ? DELIVERY_PAUSE_MS : 0)
      if (!isLatest) return
      try {
        const customers = await searchCustomers({ name: text }, { abortOnRepeat: true })
        if (isLatest) setAnswer({ text, customers, hasFailed: false })
      } catch (error) {
        if (!isLatest) return
        reportCaughtError('medium', 'customer-search', `Erro ao pesquisar cliente: ${getErrorMessage(error)}`, error)
        setAnswer({ text, customers: [], hasFailed: true })
      }
    }
    void search()
    return () => {
      isLatest = false
    }
  }, [text, isSearched, isDelivery])

  const isCurrent = answer.text === text
  return {
    customers: answer.customers,
    /** What stands there was found for an older text. */
    isSearching: isSearched && !isCurrent,
    isAnswered: isCurrent && !answer.hasFailed,
    hasFailed: isCurrent && answer.hasFailed,
  }
}
