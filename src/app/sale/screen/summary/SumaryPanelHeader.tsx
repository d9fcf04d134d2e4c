/*
 * Draws the head of the receipt: a running clock, the operation and the terminal, then the
 * operator, the customer, and either the seller or the start time. Datum is the shared pair of
 * label and value; the components around it choose both from the store. Seller and start time
 * exclude each other: the setting for seller control decides which one is shown.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { type AppState, useAppState } from '@/core/store'
import { isNfeSale } from '@/fiscal/rules/isNfeSale'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { getOperationTitle } from '@/helper/Function/getOperationTitle'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { getPreSaleTerm } from '@/sale/state/inputLine'
import { OPERATION_SALE, OPERATION_SALE_RETURN } from '@/type/sale'

const NOT_GIVEN = 'não informado'

/** When, where, who and for whom. */
export function SumaryPanelHeader() {
  const title = useAppState(getOperationTitle)
  const terminalNumber = useAppState(state => state.HelperSettings.general.terminalNumber)
  const hasSellers = useAppState(state => state.HelperSettings.general.activeSellerControl)
  const seller = useAppState(state => state.SceneSale.userSeller?.name)
  // The initialiser runs when the header mounts, so redraws do not look the user up again.
  const [operator] = useState(() => getLoggedUser()?.name)
  return (
    <header className="SumaryPanelHeader">
      <div>
        <Clock />
        <h2>{title}</h2>
        <Datum label="Caixa">{terminalNumber}</Datum>
      </div>
      <div>
        <Datum label="Operador">{operator || NOT_GIVEN}</Datum>
        {hasSellers && <Datum label="Vendedor">{seller || NOT_GIVEN}</Datum>}
        <Customer />
        {!hasSellers && <SaleStart />}
      </div>
    </header>
  )
}

type DatumProps = { label: string; mark?: ReactNode; className?: string; children: ReactNode }

function Datum({ label, mark, className = '', children }: DatumProps) {
  return (
    <div className={`datum ${className}`}>
      <span>{label}</span>
      <span>
        <span>{children}</span>
        {mark}
      </span>
    </div>
  )
}

/**
 * The time is state of this small component, so the tick each second redraws it and not the whole
 * header.
 */
function Clock() {
  const [now, setNow] = useState(trustedNow)
  useEffect(() => {
    const timer = window.setInterval(() => setNow(trustedNow()), 1000)
    // Without this the timer would go on setting state after the clock has left the screen.
    return () => window.clearInterval(timer)
  }, [])
  return (
    <Datum className="clock" label="Data/Hora">
      {dateLibrary(now).format('DD/MM/YYYY HH:mm:ss')}
    </Datum>
  )
}

function Customer() {
  const label = useAppState(({ SceneSale: sale }) =>
    showsPreSale(sale) ? getPreSaleTerm(sale.preSaleType, sale.preSaleTerm) : 'Cliente',
  )
  // A pre-sale 12 for Ana reads "12 - Ana"; if either part is missing, the dash goes with it.
  // Otherwise the customer's name is shown, or the document number when there is no name.
  const name = useAppState(({ SceneSale: sale }) =>
    showsPreSale(sale)
      ? [sale.selectedPreSale?.identificator, sale.customerName].filter(Boolean).join(' - ')
      : sale.customerName || sale.customerCpfCnpj,
  )
  const isNfe = useAppState(isNfeSale)
  const mark = isNfe && (
    <strong className="nfe" title="Esta venda vai sair como NF-e (modelo 55)">
      NF-e
    </strong>
  )
  return (
    <Datum label={label} mark={mark}>
      {name || NOT_GIVEN}
    </Datum>
  )
}

/**
 * A selected customer takes precedence: from then on the label is Cliente, even with a pre-sale
 * open.
 */
function showsPreSale({ selectedPreSale, selectedCustomer }: AppState['SceneSale']): boolean {
  return selectedPreSale !== null && selectedCustomer === null
}

/**
 * Any operation without an entry here is labelled as a quote by SaleStart.
 */
const START_LABELS: Record<string, string> = {
  [OPERATION_SALE]: 'Início da venda',
  [OPERATION_SALE_RETURN]: 'Início da devolução',
}

function SaleStart() {
  const label = useAppState(state => START_LABELS[state.SceneSale.operation])
  const startedAt = useAppState(state => state.SceneSale.saleStartedAt)
  // The participle agrees with the label: feminine for venda and devolução, masculine for the
  // fallback orçamento.
  const notStarted = label ? 'não iniciada' : 'não iniciado'
  return (
    <Datum className="start" label={label ?? 'Início do orçamento'}>
      {startedAt ? dateLibrary(startedAt).format('HH:mm:ss') : notStarted}
    </Datum>
  )
}
