import { liveQuery } from 'dexie'
import { useEffect, useState } from 'react'
import { listActivePaymentMethods } from '@/cashier/books/paymentMethods'
import type { PaymentMethodRecord } from '@/type/database'

/** The methods in use, kept current through synchronizations; null until they are read. */
export function useActivePaymentMethods(): PaymentMethodRecord[] | null {
  const [methods, setMethods] = useState<PaymentMethodRecord[] | null>(null)
  useEffect(() => {
    const watch = liveQuery(() => listActivePaymentMethods()).subscribe(setMethods, error =>
      console.error('Falha ao ler as formas de pagamento:', error),
    )
    return () => watch.unsubscribe()
  }, [])
  return methods
}
