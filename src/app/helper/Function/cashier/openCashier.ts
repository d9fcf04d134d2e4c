import { navigateTo } from '@/core/history'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import type { CashierControlRecord, UserRecord } from '@/type/database'
import type { StoredSettings } from '@/type/HelperSettings'
import { getSaleModelTraits } from '@/type/saleModels'

interface WithSettings {
  readonly HelperSettings: StoredSettings
}

type Operator = Pick<UserRecord, 'iduser'>

/** Whether this checkout opens and closes a cashier: the control is granted and on, and the sale model has one. */
export function isCashierControlActive({ HelperSettings: { cashier, general } }: WithSettings): boolean {
  return Boolean(cashier?.active && cashier.activePortal && getSaleModelTraits(general).hasCashier)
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
