import { useState } from 'react'
import { Icon } from '@/core/kit/Icon'

/** A photo that is missing, or out of reach while the network is down, leaves its place to an icon. */
export function ProductPhoto({ address, icon = 'box' }: { address: string | null | undefined; icon?: string }) {
  const [failed, setFailed] = useState<string>()
  return (
    <span className="ProductPhoto">
      {address && address !== failed ? (
        <img
          src={address}
          alt=""
          loading="lazy"
          decoding="async"
          draggable={false}
          onError={() => setFailed(address)}
        />
      ) : (
        <Icon name={icon} />
      )}
    </span>
  )
}
