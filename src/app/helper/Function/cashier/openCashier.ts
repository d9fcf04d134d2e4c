import { getCashierPaymentMethodBalance } from '@/cashier'
import { type AppThunk, dialogShow, navigateTo } from '@/core'
import { db } from '@/helper/Database'
import type { CashierControlRecord, UserRecord } from '@/type/database'
import type { StoredSettings } from '@/type/HelperSettings'
import { SALEMODEL_PRESALECOLLECTOR, SALEMODEL_SELFCHECKOUT, SALEMODEL_SELFSERVICESCALE } from '@/type/sale'
import { getLoggedUser } from '../loggedUser'
import { roundDecimals } from '../numbers'
import { getLocalSettings } from '../settings/getLocalSettings'

interface WithSettings {
  readonly HelperSettings: StoredSettings
}

type Operator = Pick<UserRecord, 'iduser'>

const MODELS_WITHOUT_CASHIER: readonly unknown[] = [
  SALEMODEL_SELFCHECKOUT,
  SALEMODEL_PRESALECOLLECTOR,
  SALEMODEL_SELFSERVICESCALE,
]

/** Whether this checkout opens and closes a cashier: switched on here and at the Portal, and the sale model has one. */
export function isCashierControlActive({ HelperSettings: { cashier, general } }: WithSettings): boolean {
  return Boolean(cashier?.active && cashier.activePortal) && !MODELS_WITHOUT_CASHIER.includes(general?.saleModel)
}

/**
 * The open cashier, the oldest when there are several. Where operators may change, only the given user's, by default
 * the logged one's; without a state anybody's.
 */
export async function getOpenCashierControl(
  state?: WithSettings,
  user?: Operator | null,
): Promise<CashierControlRecord | null> {
  const operator = state?.HelperSettings.cashier?.enableOperatorChange ? (user ?? getLoggedUser()) : null
  const isOpen = ({ opened, closed, iduser }: CashierControlRecord) =>
    Boolean(opened) && !closed && (!operator?.iduser || iduser === operator.iduser)
  return (await db.cashiercontrol.orderBy('opened').filter(isOpen).first()) ?? null
}

export async function hasOpenCashier(state?: WithSettings, user?: Operator | null): Promise<boolean> {
  return (await getOpenCashierControl(state, user)) !== null
}

/** The cash in the drawer of the open cashier, in reais; 0 when none is open. */
export async function getCashBalance(): Promise<number> {
  const settings = getLocalSettings()
  const cashier = await getOpenCashierControl({ HelperSettings: settings })
  if (!cashier) return 0
  const methods = await db.paymentmethod
    .where({ active: 1 })
    .filter(({ type, cashieropen }) => type === 'cash' && cashieropen === 1)
    .toArray()
  const merge = settings.cashier?.mergeSaleAndBudget === true
  const balances = await Promise.all(
    methods.map(method => getCashierPaymentMethodBalance(method, cashier, merge, 'active')),
  )
  return roundDecimals(
    balances.reduce((sum, balance) => sum + (balance?.current ?? 0), 0),
    2,
  )
}

/** Tells the operator that the cashier is closed, and leads to its opening. */
export function dialogCashierClosed(): AppThunk<void> {
  return dispatch => {
    dispatch(
      dialogShow({
        title: 'Caixa fechado',
        text: 'É necessário abrir o caixa antes de iniciar a venda.',
        isConfirmation: true,
        buttons: [
          {
            text: 'Abrir caixa',
            color: 'success',
            icon: 'check',
            hotkey: 'enter',
            onClick: () => navigateTo('/CashierOpenClose'),
          },
        ],
      }),
    )
  }
}
