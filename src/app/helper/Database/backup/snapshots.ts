import type { SnapshotEntry } from '@shell/channels'
import { reportError } from '@/helper/Function/report/reportError'
import { askSnapshotShell } from './askSnapshotShell'

/** Copies the data folder now; false while another copy runs and where there are no snapshots. */
export function dbBackupFull(): Promise<SnapshotEntry | false> {
  return askSnapshotShell('take_snapshot', false, {
    operation: 'dbBackupFull',
    text: 'Erro ao criar backup',
    report: message => reportError('medium', 'terminal-backup', message),
  })
}

/** The snapshots that hold a local database, newest first. */
export function listBackups(): Promise<SnapshotEntry[]> {
  return askSnapshotShell('list_snapshots', [], { operation: 'listBackups', text: 'Erro ao listar backups' })
}

/**
 * The snapshot that an automatic recovery restores: the newest one whose data are known to be good. The newest of all
 * may be a copy of the damage, taken when this run started.
 */
export function findSoundBackup(): Promise<SnapshotEntry | null> {
  return askSnapshotShell('get_recovery_snapshot', null, {
    operation: 'findSoundBackup',
    text: 'Erro ao procurar o backup íntegro',
  })
}

/** Tells the shell whether this run's snapshots are worth keeping: the database opened and did not go back in time. */
export async function markDatabaseSound(sound: boolean): Promise<void> {
  await askSnapshotShell(
    'mark_database_sound',
    undefined,
    { operation: 'markDatabaseSound', text: 'Erro ao marcar o estado do banco' },
    { sound },
  )
}
