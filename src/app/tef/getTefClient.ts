/*
 * Picks the TEF client of a model by the system it runs on: the Android table first, then the
 * desktop one, and otherwise a client whose three methods reject with a message. Callers therefore
 * test only for null, which means that the name is empty or unknown.
 */
import { isAndroid, isDesktopShell } from '@/helper/Function/platform'
import { ANDROID_CLIENTS } from '@/tef/android/androidClients'
import { createIntPosClient } from '@/tef/intPos/createIntPosClient'
import {
  cancelSiTefTransaction,
  startSiTefAdministrativeMenu,
  startSiTefTransaction,
} from '@/tef/siTef/siTefOperations'
import { TefError } from './TefCardResult'
import type { TefClient } from './TefClient'

/**
 * The Android table sets the list of models: a key added there must also get its entry in NAMES,
 * while DESKTOP_CLIENTS may lack it.
 */
type TefModel = keyof typeof ANDROID_CLIENTS

export const NO_REVERSAL = 'O estorno deste pagamento não está disponível neste terminal.'

const DESKTOP_CLIENTS: Partial<Record<TefModel, TefClient>> = {
  elgin: createIntPosClient('elgin'),
  paygo: createIntPosClient('paygo'),
  scope: createIntPosClient('scope'),
  sitef: { charge: startSiTefTransaction, reverse: cancelSiTefTransaction, openMenu: startSiTefAdministrativeMenu },
}

/** How the messages name each model: after "com" and after "do". */
const NAMES: Record<TefModel, [string, string]> = {
  elgin: ['o TEF Elgin', 'TEF Elgin'],
  getnet: ['o TEF GetNet', 'TEF GetNet'],
  paygo: ['a PayGo', 'PayGo'],
  scope: ['a Scope', 'Scope'],
  sitef: ['a SiTef', 'SiTef'],
  sitefclover: ['a SiTef', 'SiTef'],
}

/** The client of a model on this system; null for an unknown model. One that can't run here refuses everything. */
export function getTefClient(name: string | null | undefined): TefClient | null {
  // Object.hasOwn keeps inherited names such as 'toString' from passing as models.
  if (!name || !Object.hasOwn(NAMES, name)) return null
  const model = name as TefModel
  if (isAndroid()) return ANDROID_CLIENTS[model]
  const [withName, ofName] = NAMES[model]
  const refuse = (message: string) => () => Promise.reject(new TefError(message))
  // On the desktop 'getnet' has no entry, so the undefined falls through to the refusing client,
  // as the false of isDesktopShell() does elsewhere.
  return (
    (isDesktopShell() && DESKTOP_CLIENTS[model]) || {
      charge: refuse(`Não é possível iniciar uma transação com ${withName} no sistema operacial atual.`),
      reverse: refuse(NO_REVERSAL),
      openMenu: refuse(`Não é possível iniciar o menu administrativo do ${ofName} no sistema operacial atual.`),
    }
  )
}
