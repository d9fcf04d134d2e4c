import { useEffect, useState } from 'react'
import { useAppState } from '@/core/store'
import { getPizzaStartingPrices, type PizzaStartingPrices } from '@/order/rules/getPizzaStartingPrices'

const NO_PIZZAS: PizzaStartingPrices = new Map()

/** What the sizes of pizza begin at; none until they are read, and read again after each download. */
export function usePizzaStartingPrices(): PizzaStartingPrices {
  const [prices, setPrices] = useState(NO_PIZZAS)
  const isDownloading = useAppState(state => state.HelperSynchronizer.synchronizingProduct)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a download brings new ones
  useEffect(() => {
    getPizzaStartingPrices().then(setPrices, error => console.error('Falha ao ler os preços das pizzas:', error))
  }, [isDownloading])
  return prices
}
