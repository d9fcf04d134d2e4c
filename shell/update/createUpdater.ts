import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createWriteStream } from 'node:fs'
import { chmod, mkdir, readdir, rm } from 'node:fs/promises'
import path from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ShellEventName, ShellEvents } from '../channels'
import type { ShellConfiguration } from '../configuration'
import { type Environment, isWindows } from '../environment'
import { getMessage } from '../file/log'
import { isNewerVersion } from './isNewerVersion'
import { isSignedPackage, type Release } from './signature'

type Emit = <Name extends ShellEventName>(name: Name, data: ShellEvents[Name]) => void

export type Updater = {
  /** Looks for a newer version and downloads it; what happens is told through the update messages. */
  check: () => Promise<void>
  /** Whether a checked package waits to be installed. */
  isReady: () => boolean
  /** Starts the package; the program must end right after. Rejects when it does not start. */
  install: () => Promise<void>
}

type UpdateConfiguration = Pick<ShellConfiguration, 'updateFeed' | 'updateKey'>

const UPDATES_OFF = 'As atualizações estão desligadas neste computador.'
const CHECK_FAILURE = 'Houve uma falha ao verificar atualizações.'
const ANSWER_LIMIT_MS = 30_000

/** Keeps the program up to date from the feed that the installation names. Only packages signed for it ever run. */
export function createUpdater(
  environment: Environment,
  { updateFeed, updateKey }: UpdateConfiguration,
  version: string,
  emit: Emit,
): Updater {
  const { log } = environment
  const folder = getFolder(environment)
  let running: Promise<void> | null = null
  let ready: { file: string; release: Release } | null = null

  const download = async (feed: URL, release: Release): Promise<void> => {
    const file = path.join(folder, `quenvar-${release.version}${isWindows(environment) ? '.exe' : ''}`)
    const isTrusted = () => isSignedPackage(file, release, updateKey)
    if (!(await isTrusted())) {
      await mkdir(folder, { recursive: true })
      try {
        await fetchPackage(new URL(release.file, feed), file, reportProgress)
        if (!(await isTrusted())) throw new Error(`A assinatura da versão ${release.version} não confere.`)
      } catch (error) {
        await rm(file, { force: true, maxRetries: 5 })
        throw error
      }
    }
    ready = { file, release }
    await removePackages(folder, file)
    log.info('Download finalizado com sucesso')
    emit('update_downloaded', { version: release.version, localDownload: file })
  }

  const reportProgress = (received: number, total: number) => {
    const percent = total > 0 ? (received / total) * 100 : 0
    log.info(`Download em andamento: ${percent}%`)
    emit('download_progress', {
      totalFormated: (total / 1024 / 1024).toFixed(0),
      percentProgress: percent.toFixed(0),
    })
  }

  const check = async (): Promise<void> => {
    log.info('Verificando se existem novas atualizações')
    if (!updateFeed) {
      log.info('As atualizações estão desligadas: a instalação não diz onde procurá-las')
      emit('update_error', { message: UPDATES_OFF })
      return
    }
    // Without the last slash an address would look one folder too high.
    const feed = new URL(updateFeed.replace(/\/*$/, '/'))
    const release = await readFeed(feed)
    if (!isNewerVersion(release.version, version)) {
      log.info('Nenhuma atualização disponível')
      emit('update_not_available', { info: release })
      return
    }
    log.info('Nova atualização disponível')
    emit('update_available', { info: release })
    await download(feed, release).catch(error => {
      const message = getMessage(error)
      log.error('Houve uma falha na atualização.', message)
      emit('update_error', { error: { message } })
    })
  }

  return {
    check: () => {
      // A second request while one runs hears its messages.
      running ??= check()
        .catch(error => {
          log.error('A verificação de atualizações falhou:', getMessage(error))
          emit('update_error', { message: CHECK_FAILURE })
        })
        .finally(() => {
          running = null
        })
      return running
    },
    isReady: () => ready !== null,
    install: async () => {
      if (!ready) return
      const { file, release } = ready
      // Checked once more: since the download the file has lain on the disk, where others can write.
      if (!(await isSignedPackage(file, release, updateKey)))
        throw new Error(`${file} foi alterado e não será executado.`)
      await chmod(file, 0o755)
      const installer = spawn(file, isWindows(environment) ? ['/UPDATE'] : [], { detached: true, stdio: 'ignore' })
      installer.unref()
      await once(installer, 'spawn')
    },
  }
}

function getFolder({ profileFolder }: Environment): string {
  return path.join(profileFolder, 'updates')
}

/** Deletes the packages of other versions: each is as large as the program. */
async function removePackages(folder: string, kept: string): Promise<void> {
  for (const name of await readdir(folder)) {
    const file = path.join(folder, name)
    if (file !== kept) await rm(file, { force: true }).catch(() => {}) // next time
  }
}

async function readFeed(feed: URL): Promise<Release> {
  const answer = await fetch(new URL('latest.json', feed), { signal: AbortSignal.timeout(ANSWER_LIMIT_MS) })
  if (!answer.ok) throw new Error(`O servidor de atualizações respondeu ${answer.status}.`)
  const release = (await answer.json()) as Release | null
  const texts = [release?.version, release?.file, release?.signature]
  if (!release || !texts.every(text => typeof text === 'string' && text !== '')) throw new Error('Resposta inválida.')
  if (!/^\d+(\.\d+)*$/.test(release.version)) throw new Error(`Versão inválida: ${release.version}`)
  return release
}

async function fetchPackage(
  address: URL,
  file: string,
  onProgress: (received: number, total: number) => void,
): Promise<void> {
  const answer = await fetch(address)
  if (!answer.ok || !answer.body) throw new Error(`O servidor de atualizações respondeu ${answer.status}.`)
  const total = Number(answer.headers.get('content-length')) || 0
  let received = 0
  let reported = -1
  await pipeline(
    Readable.fromWeb(answer.body as import('node:stream/web').ReadableStream),
    async function* count(chunks: AsyncIterable<Uint8Array>) {
      for await (const chunk of chunks) {
        received += chunk.length
        const percent = Math.floor((received / total) * 100)
        if (percent > reported) {
          reported = percent
          onProgress(received, total)
        }
        yield chunk
      }
    },
    createWriteStream(file),
  )
}
