/** The other terminals of the contract, and their settings as the Portal keeps them. */

import * as v from 'valibot'
import { dateLibrary, parseCloudDate } from '@/helper/Function/dates'
import { omitSettingsKeys } from '@/helper/Function/settings/diffSettings'
import { FilledText, readAnswer, Text } from '@/sync/client/answerShapes'
import { server } from '@/sync/client/PortalClient'
import type { SettingsSection, StoredSettings } from '@/type/HelperSettings'

const OptionalText = v.nullish(Text, '')
const Device = v.object({
  iddevice: FilledText,
  idstore: OptionalText,
  storename: OptionalText,
  nickname: OptionalText,
  creation: OptionalText,
})
export type OtherTerminal = v.InferOutput<typeof Device>

/** Settings of one terminal alone: its neighbour keeps its own. */
const NEVER_COPIED = ['general.terminalNickname', 'general.terminalNumber', 'general.theme']

/** The dialog may be opened again while its last request is still on the way. */
const NEWEST_ONLY = { abortOnRepeat: true }

export async function fetchTerminals(): Promise<OtherTerminal[]> {
  const answer = await server.get('/device/list', {}, NEWEST_ONLY)
  return readAnswer(v.object({ devices: v.array(Device) }), answer).devices
}

/** The patch that copies these sections of another terminal. */
export async function fetchSettingsToCopy(
  iddevice: string,
  sections: readonly SettingsSection[],
): Promise<StoredSettings> {
  const answer = await server.get('/device', { iddevice }, NEWEST_ONLY)
  const { device } = readAnswer(v.object({ device: v.object({ settings: v.nullish(v.string()) }) }), answer)
  if (!device.settings) throw new Error('Este terminal ainda não enviou suas configurações ao Portal.')
  const source: StoredSettings = JSON.parse(device.settings)
  if (!source.general) throw new Error('As configurações deste terminal estão incompletas.')
  return omitSettingsKeys(Object.fromEntries(sections.map(section => [section, source[section] ?? {}])), NEVER_COPIED)
}

export function listStores(terminals: readonly OtherTerminal[]): { value: string; label: string }[] {
  const names = new Map(
    terminals.filter(({ idstore }) => idstore).map(({ idstore, storename }) => [idstore, storename || 'Loja sem nome']),
  )
  return [...names].map(([value, label]) => ({ value, label })).sort((a, b) => a.label.localeCompare(b.label, 'pt-BR'))
}

export function describeTerminal({ nickname, creation }: OtherTerminal): string {
  const created = parseCloudDate(creation)
  return created ? `${nickname} (Criado em: ${dateLibrary(created).format('DD/MM/YYYY HH:mm:ss')})` : nickname
}
