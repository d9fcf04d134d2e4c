/*
 * Declares the synchronization panel: a switch with two settings tied to it, and one box that
 * stands apart.
 */
import { isOn } from '@/settings/field/conditions'
import { check, type SettingsPanel, select, when } from '@/settings/field/fields'

/**
 * The interval is stored in seconds, as a number: 300 for 5 minutes, 3600 for 1 hour. The database
 * box comes after the when block, so it does not depend on the switch, and its value lives in the
 * system section.
 */
const FIELDS = [
  check('synchronization.active', 'Ativar sincronização automática.'),
  ...when(isOn('synchronization.active'), [
    check('synchronization.blockSyncWhenOperating', 'Bloquear sincronização durante a venda.'),
    select('synchronization.interval', 'Intervalo para sincronização', [
      [60, 'A cada 1 minuto'],
      [300, 'A cada 5 minutos'],
      [1200, 'A cada 20 minutos'],
      [3600, 'A cada 1 hora'],
    ]),
  ]),
  check('system.enableDbAutoClean', 'Ativar limpeza automática do banco de dados.'),
]

export const SynchronizationSettingsPanel: SettingsPanel = {
  key: 'synchronization',
  title: 'Sincronização',
  icon: 'arrows-rotate',
  cards: [{ title: 'Sincronização', groups: [FIELDS] }],
}
