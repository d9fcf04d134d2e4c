/*
 * Declares the sound panel: a switch, with the volume and the insert sound tied to it. The insert
 * sound also needs takesOrders, so two conditions count for it.
 */
import { isOn, takesOrders } from '@/settings/field/conditions'
import { check, type SettingsPanel, slider, when } from '@/settings/field/fields'

const FIELDS = [
  check('sound.active', 'Ativar sons do aplicativo.'),
  ...when(isOn('sound.active'), [
    slider('sound.volume', 'Volume', { min: 0, max: 100 }),
    check('sound.playOnInsertProduct', 'Reproduzir som ao inserir produto.', { isShown: takesOrders }),
  ]),
]

export const SoundSettingsPanel: SettingsPanel = {
  key: 'sound',
  title: 'Áudio',
  icon: 'volume-high',
  cards: [{ title: 'Áudio', groups: [FIELDS] }],
}
