import { type ReactNode, useState } from 'react'
import { Icon } from '@/core/kit/Icon'

interface ProductPhotoProps {
  address: string | null | undefined
  /** Stands where there is no photo. */
  icon?: ReactNode
}

/** A photo that is missing, or out of reach while the network is down, leaves its place to an icon. */
export function ProductPhoto({ address, icon = <Icon name="box" /> }: ProductPhotoProps) {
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
        icon
      )}
    </span>
  )
}
