import type { CSSProperties, ReactNode } from 'react'
import { useAppState } from '@/core/store'
import { formatNumber } from '@/helper/Function/numbers'
import { SelfCheckoutAdminAccess } from './SelfCheckoutAdminAccess'
import './selfCheckout.css'

interface GuestScreenProps {
  title?: string
  hasAdminAccess?: boolean
  /** What the guest owes, and the CPF that he gave. */
  hasTotal?: boolean
  tiles?: ReactNode
  /** The footer's columns, where the screen is wide enough for them; equal ones when absent. */
  columns?: string
  children?: ReactNode
}

/** One question to the guest: its title on the shop's colour, its content on paper, its answers at the foot. */
export function GuestScreen({ title, hasAdminAccess, hasTotal, tiles, columns, children }: GuestScreenProps) {
  return (
    <div className="GuestScreen">
      {title && <h1>{title}</h1>}
      {hasAdminAccess && <SelfCheckoutAdminAccess />}
      <div className="card">{children}</div>
      {hasTotal && <TotalBar />}
      {tiles && (
        <footer
          className={`GuestTiles ${columns ? 'inColumns' : ''}`}
          style={{ '--columns': columns } as CSSProperties}
        >
          {tiles}
        </footer>
      )}
    </div>
  )
}

function TotalBar() {
  const total = useAppState(state => formatNumber(state.SceneSale.totalFinal))
  const cpf = useAppState(state => state.SceneSale.customerCpfCnpj)
  return (
    <div className="GuestTotal">
      <div>
        <span>Total</span>
        <output aria-label="Total da compra" style={{ '--length': total.length } as CSSProperties}>
          <small>R$</small> {total}
        </output>
      </div>
      {cpf && (
        <p>
          CPF informado <strong>{cpf}</strong>
        </p>
      )}
    </div>
  )
}
