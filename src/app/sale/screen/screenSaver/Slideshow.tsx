/*
 * Loads the stored pictures once on mounting and shows them in turn, each for the set seconds or
 * 10 without a usable setting. The effect that turns the pictures starts once the load has told
 * their count.
 */
import { useEffect, useState } from 'react'
import { useAppState, useAppStore } from '@/core/store'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { loadScreenSaverImages } from '@/sync/download/screenSaverImages'

export function Slideshow() {
  const { getState } = useAppStore()
  const seconds = useAppState(state => parsePositiveNumber(state.HelperSettings.screenSaver.imageSeconds) ?? 10)
  const [pictures, setPictures] = useState<Blob[] | null>(null)
  const [index, setIndex] = useState(0)
  useEffect(() => {
    const { images } = getState().HelperSettings.screenSaver
    loadScreenSaverImages(images).then(stored => setPictures(stored.map(({ blob }) => blob)))
  }, [getState])

  const count = pictures?.length ?? 0
  useEffect(() => {
    // A single picture needs no timer. With 3, the index runs 0, 1, 2 and back to 0.
    if (count < 2) return
    const timer = window.setInterval(() => setIndex(shown => (shown + 1) % count), seconds * 1000)
    return () => window.clearInterval(timer)
  }, [count, seconds])

  // Null means still loading, an empty list means none stored; only the latter brings the notice.
  if (!pictures) return null
  const picture = pictures[index]
  // The key mounts a new Picture for each index, so the previous address is never drawn for the
  // next blob.
  if (picture) return <Picture key={index} blob={picture} />
  return (
    <span className="notice">
      <strong>As imagens da proteção de tela ainda não estão disponíveis neste caixa.</strong>
      Confira a conexão com a internet e aguarde a próxima sincronização. Se continuar assim, avise o suporte.
    </span>
  )
}

function Picture({ blob }: { blob: Blob }) {
  const [address, setAddress] = useState<string>()
  useEffect(() => {
    const handle = URL.createObjectURL(blob)
    setAddress(handle)
    // An object URL keeps its blob in memory until it is revoked.
    return () => URL.revokeObjectURL(handle)
  }, [blob])
  return address ? <img src={address} alt="" draggable={false} /> : null
}
