/*
 * Offers the payment methods as tiles and sends the chosen one, with its number of installments,
 * to payAtSelfCheckout. A method with more than one installment on offer first opens a dialog,
 * unless nothing remains to be paid. The dialog goes from the choice between paying at once and
 * splitting to the count, with a staff permission in between where the method demands it. Both
 * ways end in the same `pay`.
 */
import { useEffect, useState } from 'react'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { askPermission } from '@/core/permission/askPermission'
import { useAppDispatch, useAppState } from '@/core/store'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { getPaymentMethodColor } from '@/helper/Function/colors'
import { escapeHtml } from '@/helper/Function/text'
import { loadPaymentMethodList } from '@/sale/engine/list/loadPaymentMethodList'
import { getPaymentMethodIcon } from '@/sale/screen/payment/getPaymentMethodIcon'
import type { PaymentMethodRecord, UserRecord } from '@/type/database'
import { countOfferedInstallments, payAtSelfCheckout } from './payAtSelfCheckout'
import { Tile } from './Tile'

export function PaymentMethodList() {
  const dispatch = useAppDispatch()
  const methods = useAppState(state => state.SceneSale.paymentMethodList)
  const isPaid = useAppState(state => state.SceneSale.totalRemaining <= 0)
  // -1 stands for no choice: methods[-1] is undefined, so the dialog isn't drawn.
  const [chosenIndex, setChosenIndex] = useState(-1)
  const isEmpty = methods.length === 0
  // Depends on whether the list is empty, not on the list itself. A load that brings nothing
  // leaves isEmpty true, so the effect doesn't start over in a loop.
  useEffect(() => {
    if (isEmpty) dispatch(loadPaymentMethodList())
  }, [dispatch, isEmpty])

  const pay = (index: number, installments = 1) => {
    // The dialog is closed before the payment starts, so it doesn't stand over what the payment
    // shows. For a method paid without the dialog this changes nothing.
    setChosenIndex(-1)
    dispatch(payAtSelfCheckout(index, installments))
  }
  const chosen = methods[chosenIndex]
  return (
    <div className="GuestChoices">
      {methods.map((method, index) => (
        <Tile
          key={method.idpaymentmethod}
          text={escapeHtml(method.name)}
          color={getPaymentMethodColor(method)}
          icon={getPaymentMethodIcon(method)}
          onTouch={() => (!isPaid && countOfferedInstallments(method) > 1 ? setChosenIndex(index) : pay(index))}
        />
      ))}
      {chosen && (
        <InstallmentsDialog
          method={chosen}
          onPay={count => pay(chosenIndex, count)}
          onClose={() => setChosenIndex(-1)}
        />
      )}
    </div>
  )
}

interface InstallmentsDialogProps {
  method: PaymentMethodRecord
  onPay: (installments: number) => void
  onClose: () => void
}

/**
 * Mounted anew for each chosen method, so it starts at 'choice' again after it was closed.
 */
function InstallmentsDialog({ method, onPay, onClose }: InstallmentsDialogProps) {
  const dispatch = useAppDispatch()
  const value = useAppState(state => state.SceneSale.totalRemaining)
  const [step, setStep] = useState<'choice' | 'permission' | 'count'>('choice')
  // Runs once the permission is granted. The record names the user who granted it and the amount
  // still open; it isn't awaited, so the count shows without delay.
  const allow = ({ iduser }: UserRecord) => {
    const details = { paymentmethod_name: method.name, value, iduserpermission: iduser }
    void registerSuspiciousAction('selfcheckout-installment-permission', details)
    setStep('count')
  }
  const split = () => {
    // Number() lets a stored "1" count like 1; with other values the guest goes straight to the
    // count.
    if (Number(method.requireselfcheckoutinstallmentpermission) !== 1) return setStep('count')
    // This step draws nothing, so the dialog makes way for the permission prompt while the
    // component stays mounted and keeps its state for `allow`.
    setStep('permission')
    dispatch(askPermission('*', allow, onClose, 'Autorize o parcelamento informando login e senha.'))
  }
  if (step === 'permission') return null
  // Starts at 2, as one payment is what "À vista" stands for. With 4 on offer the length is 3 and
  // the tiles read 2x, 3x and 4x.
  const counts = Array.from({ length: countOfferedInstallments(method) - 1 }, (_, index) => index + 2)
  return (
    <Modal
      show
      title={step === 'choice' ? 'Como deseja pagar?' : 'Em quantas parcelas?'}
      footer={<Button text="Voltar" color="light" icon="undo" size="lg" onClick={onClose} />}
    >
      <div className="GuestChoices">
        {step === 'choice' ? (
          <>
            <Tile text="À vista" color="success" onTouch={() => onPay(1)} />
            <Tile text="Parcelado" onTouch={split} />
          </>
        ) : (
          counts.map(count => <Tile key={count} text={`${count}x`} onTouch={() => onPay(count)} />)
        )}
      </div>
    </Modal>
  )
}
