import { useEffect, useState } from 'react'
import { logFailure } from '@/helper/Function/report/logFailure'
import { getPizzaStartingPrices, type PizzaStartingPrices } from '@/order/rules/getPizzaStartingPrices'

const NO_PIZZAS: PizzaStartingPrices = new Map()

/** What the sizes of pizza begin at; none until they are read. */
export function usePizzaStartingPrices(): PizzaStartingPrices {
  const [prices, setPrices] = useState(NO_PIZZAS)
  useEffect(() => {
    getPizzaStartingPrices().then(setPrices, error => logFailure('Falha ao ler os preços das pizzas:', error))
  }, [])
  return prices
}
