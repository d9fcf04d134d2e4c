/*
 * Shows the notice of rejected sales as a modal with two ways out. The parent decides through
 * `show` whether it is visible and handles both answers; the figures come from the fiscal settings
 * in the app state.
 */
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { useAppState } from '@/core/store'

interface RejectedSalesGateProps {
  show: boolean
  onProceed: () => void
  onBack: () => void
}

/** Tells once a day that sales wait for a correction before the tax authority takes them. */
export function RejectedSalesGate({ show, onProceed, onBack }: RejectedSalesGateProps) {
  // A missing or unreadable count becomes 0, and the text then speaks of rejected sales without a
  // number.
  const count = useAppState(state => Number(state.HelperSettings.fiscal.rejectedSalesCount) || 0)
  const oldestDays = useAppState(state => Number(state.HelperSettings.fiscal.rejectedSalesOldestDays) || 0)
  // Left out at 0 days, so an unknown age is not shown.
  const age = oldestDays > 0 ? ` A mais antiga espera há ${oldestDays} dia(s).` : ''
  return (
    <Modal
      show={show}
      title="Vendas rejeitadas pela Sefaz"
      footer={
        <>
          <Button color="danger" icon="undo" hotkey="Escape" text="Voltar" onClick={onBack} />
          <Button color="success" icon="check" hotkey="Enter" active text="Continuar" onClick={onProceed} />
        </>
      }
    >
      <p>
        {count > 0 ? `${count} venda(s) desta loja foram rejeitadas.` : 'Há vendas desta loja que foram rejeitadas.'}
        {age}
      </p>
      <p>Avise o responsável: elas precisam ser corrigidas no Portal para a nota fiscal valer.</p>
    </Modal>
  )
}
