import { Button, type ButtonProps } from '@/core/kit/Button'
import { useAppState } from '@/core/store'
import { usePreSaleWords } from './usePreSaleWords'

type Corner = Pick<ButtonProps, 'icon' | 'badge' | 'onClick'> & { label: string }

/** The bar over each screen of the waiter's pad: the way back, where he is, the way on. */
export function CollectorHeader({ title, left, right }: { title: string; left: Corner; right: Corner }) {
  const corner = ({ label, ...button }: Corner) => (
    <Button {...button} aria-label={label} title={label} keepsFocusAway />
  )
  return (
    <header className="CollectorHeader">
      {corner(left)}
      <h1>{title}</h1>
      {corner(right)}
    </header>
  )
}

/** "Comanda: 12 - Joana". */
export function useOpenPreSaleTitle(): string {
  const { Term } = usePreSaleWords()
  return useAppState(({ SceneSale: sale }) => {
    const { selectedPreSale, preSaleIdentificator, customerName } = sale
    const number = selectedPreSale?.identificator ?? preSaleIdentificator
    return `${Term}: ${number}${customerName ? ` - ${customerName}` : ''}`
  })
}
