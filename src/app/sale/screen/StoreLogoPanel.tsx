import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import { InfoPanel } from './InfoPanel'

/** The shop's sign beside the sale, over that of the system. */
export function StoreLogoPanel() {
  const logo = parseJson<{ extension?: string; content?: string } | null>(storage.getItem('logo'))
  return (
    <div className="StoreLogoPanel column">
      <div className="card">
        {logo?.content && (
          <img
            className="store-logo"
            src={`data:image/${logo.extension};base64,${logo.content}`}
            alt="Logotipo da loja"
          />
        )}
      </div>
      <InfoPanel />
    </div>
  )
}
