import { useState } from 'react'
import { readStoreLogo } from '@/core/theme/chooseLogo'

/** The shop's sign. Without one the place stays empty, at its size. */
export function StoreLogo({ width, height }: { width: number; height: number }) {
  const [logo] = useState(readStoreLogo)
  return (
    <div className="StoreLogo" style={{ width, height }}>
      {logo && <img className="store-logo" src={logo} alt="Logotipo da loja" draggable={false} />}
    </div>
  )
}
