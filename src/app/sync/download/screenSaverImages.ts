/*
 * Keeps a local copy of the slideshow pictures in an IndexedDB database of its own. A sync run
 * takes the wanted list from the settings, deletes stored pictures that are no longer on it, then
 * downloads the new or changed ones one after another. Reading is separate: it looks up the given
 * ids in the same store and doesn't wait for a running sync.
 */
import Dexie, { type Table } from 'dexie'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { server } from '@/sync/client/PortalClient'

/** A picture of the slideshow, kept here so that it also runs offline. */
export interface ScreenSaverImage {
  idstorescreensaverimage: string
  /** Changes whenever the picture changes. */
  update: string | number | null
  mime: string
  blob: Blob
}

interface WantedImage {
  id: string
  update?: string | number | null
}

type ImageStore = Dexie & { image: Table<ScreenSaverImage, string> }

let imageStore: ImageStore | undefined

function openImageStore(): ImageStore {
  if (!imageStore) {
    imageStore = new Dexie('quenvar-screensaver') as ImageStore
    imageStore.version(1).stores({ image: 'idstorescreensaverimage' })
  }
  return imageStore
}

/**
 * Shared by all calls: one that arrives during a run returns at once and isn't queued, so settings
 * changed after that run read them wait for a later call.
 */
const synchronization = { isRunning: false }

/** Brings the stored pictures in line with the settings, one run at a time; failures are reported, not thrown. */
export function syncScreenSaverImages(): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    if (synchronization.isRunning) return
    synchronization.isRunning = true
    try {
      const { active, images } = getState().HelperSettings.screenSaver
      // A switched-off screen saver or a list that is no array counts as an empty list, which
      // deletes every stored picture.
      await replaceImages(active && Array.isArray(images) ? (images as WantedImage[]) : [])
    } catch (error) {
      reportImageFailure('Falha ao atualizar imagens da proteção de tela', error)
    } finally {
      synchronization.isRunning = false
    }
  }
}

async function replaceImages(wanted: readonly WantedImage[]): Promise<void> {
  const { image: table } = openImageStore()
  const stored = await table.toArray()
  const unwanted = stored.filter(({ idstorescreensaverimage: id }) => !wanted.some(image => image.id === id))
  if (unwanted.length > 0) await table.bulkDelete(unwanted.map(image => image.idstorescreensaverimage))

  let firstFailure: unknown
  for (const { id, update = null } of wanted) {
    // The comparison is strict and a missing `update` counts as null, the value it is also stored
    // as. A stored 5 against a received "5" is downloaded again.
    if (stored.some(image => image.idstorescreensaverimage === id && image.update === update)) continue
    try {
      // The download finishes before `put` begins, so a failure leaves the older picture in place
      // and the loop goes on with the next one.
      await table.put({ idstorescreensaverimage: id, update, ...(await downloadImage(id)) })
    } catch (error) {
      firstFailure ??= error
    }
  }
  if (firstFailure) reportImageFailure('Falha ao baixar imagem da proteção de tela', firstFailure)
}

async function downloadImage(id: string): Promise<Pick<ScreenSaverImage, 'mime' | 'blob'>> {
  const answer = await server.get<{ image?: { content?: string; mime?: string } }>(
    '/screensaver/image',
    { idstorescreensaverimage: id },
    { redundance: false },
  )
  const image = answer === true ? undefined : answer.data.image
  if (!image?.content) throw new Error('Resposta sem imagem.')
  const mime = image.mime ?? ''
  const bytes = Uint8Array.from(atob(image.content), character => character.charCodeAt(0))
  return { mime, blob: new Blob([bytes], { type: mime }) }
}

function reportImageFailure(text: string, error: unknown): void {
  reportError('low', 'terminal-screensaver', `${text}: ${getErrorMessage(error)}`)
}

/** The stored pictures in the order of the given list; none when they can't be read. */
export async function loadScreenSaverImages(
  images: readonly { id: string }[],
): Promise<{ id: string; mime: string; blob: Blob }[]> {
  try {
    const stored = await openImageStore().image.bulkGet(images.map(({ id }) => id))
    // `bulkGet` keeps the order of the ids and gives undefined for those not stored, which are
    // dropped here.
    return stored.flatMap(image =>
      image ? [{ id: image.idstorescreensaverimage, mime: image.mime, blob: image.blob }] : [],
    )
  } catch (error) {
    console.error('As imagens da proteção de tela não puderam ser lidas.', error)
    return []
  }
}
