/*
 * Copies the user's data at boot, at shutdown and on request, chooses the copy to go back to after
 * damage and schedules its restore. The page reports whether its database is sound, and that word,
 * shared by the functions inside `keepSnapshots`, decides whether a copy is remembered as the
 * sound one. A recovery picks a snapshot, claims an attempt and writes a flag that the next start
 * carries out. Attempts are counted in a file, so the limit holds across restarts until
 * `clear_recovery_state` removes it.
 */
import { existsSync, readFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import path from 'node:path'
import type { ShellAnswers } from '../answers'
import type { SnapshotEntry } from '../channels'
import { type Environment, isWindows } from '../environment'
import { writeFileWhole } from '../file/writeFileWhole'
import { CONFIG_FILE, readConfig, writeConfig } from './appConfig'
import {
  getBackupDir,
  getFlagPath,
  getRecoveryBlockedPath,
  getRecoveryPendingPath,
  getRestoreInProgressPath,
  isSnapshotWhole,
  listSnapshots,
  performBackup,
  takeSnapshot,
} from './backup'
import { isSnapshotName } from './restore'
import { readSoundSnapshot, rememberSoundSnapshot, SOUND_SNAPSHOT_FILE } from './soundSnapshot'

/** Recoveries scheduled between two starts whose database was sound. */
const MAX_RECOVERIES = 2

/**
 * The members share the state of one `keepSnapshots` call, so the same keeper has to serve a run
 * from beginning to end.
 */
export type SnapshotKeeper = {
  /**
   * Belongs before the page's first report: a report that comes earlier finds no boot copy to
   * remember.
   */
  takeBootSnapshot: () => Promise<void>
  /** Completes when no copy is under way: the next run may replace the data that it reads. */
  finishCopy: () => Promise<void>
  /**
   * A failed copy is logged and does not reject.
   */
  takeShutdownSnapshot: () => Promise<void>
  /** The page died: nobody knows the state of its database until it has opened it again. */
  forgetSoundness: () => void
  /**
   * Off Windows, the answers that would write or delete give false and leave the disk alone.
   */
  answers: Pick<
    ShellAnswers,
    | 'list_snapshots'
    | 'take_snapshot'
    | 'get_recovery_snapshot'
    | 'mark_database_sound'
    | 'schedule_restore'
    | 'claim_recovery_attempt'
    | 'is_recovery_blocked'
    | 'clear_recovery_state'
    | 'read_backup_config'
    | 'write_backup_config'
  >
}

/** The snapshots of one run of the shell, and what is known of the data they were taken from. */
export function keepSnapshots(environment: Environment): SnapshotKeeper {
  // Fixed once, to tell the copies of earlier runs from this run's own.
  const startedAt = environment.now()
  // Made before the page can judge the database, so it waits here for a sound report; null again
  // once that has come.
  let bootSnapshot: SnapshotEntry | null = null
  // False until the page reports, so a copy taken before that is kept but not remembered.
  let isDatabaseSound = false
  // The requested copy under way. Its errors are swallowed here, so `finishCopy` can await it
  // without failing.
  let running: Promise<unknown> | null = null

  // Makes a copy and remembers it if the data were sound and the copy is whole; the caller gets
  // the snapshot either way.
  const keep = async (take: () => Promise<SnapshotEntry | null>) => {
    const snapshot = await take()
    // Soundness is read after the copy has ended, so a report of damage that arrives meanwhile
    // keeps it from being remembered.
    if (snapshot && isDatabaseSound && isSnapshotWhole(snapshot.path))
      await rememberSoundSnapshot(environment, snapshot)
    return snapshot
  }

  // Each step takes the first match in the order of `listSnapshots`. With a start at 200, copies
  // at 201 and 100 and none remembered, it gives the one at 100; the one at 201 would be chosen
  // only if no earlier copy existed. A remembered name that is no longer listed falls through to
  // the next step.
  const getRecoverySnapshot = async () => {
    const snapshots = await listSnapshots(environment)
    const sound = readSoundSnapshot(environment)
    // This start's own copy was made from the data that just failed.
    const earlier = snapshots.filter(({ timestamp }) => timestamp < startedAt)
    return (
      snapshots.find(({ name }) => name === sound) ??
      earlier.find(snapshot => isSnapshotWhole(snapshot.path)) ??
      earlier[0] ??
      snapshots[0] ??
      null
    )
  }

  return {
    takeBootSnapshot: async () => {
      bootSnapshot = await performBackup(environment, 'boot')
    },
    finishCopy: async () => {
      await running
    },
    takeShutdownSnapshot: async () => {
      await keep(() => performBackup(environment, 'shutdown')).catch(error =>
        environment.log.error('[BACKUP] (shutdown) Erro:', error),
      )
    },
    forgetSoundness: () => {
      isDatabaseSound = false
    },

    answers: {
      list_snapshots: () => listSnapshots(environment),
      // Gives the snapshot, or false off Windows, while another requested copy runs, or when no
      // copy was made.
      take_snapshot: async () => {
        if (!isWindows(environment) || running) return false
        const copy = keep(() => takeSnapshot(environment, 'application'))
        // Set with no await since the check above, so two requests cannot both pass it. The
        // requester still gets a failure, through `copy` itself.
        running = copy
          .catch(() => {})
          .finally(() => {
            running = null
          })
        return (await copy) ?? false
      },
      get_recovery_snapshot: getRecoverySnapshot,
      mark_database_sound: async ({ sound }) => {
        isDatabaseSound = sound
        // The boot copy may have been deleted since it was made, so its folder is looked for
        // again.
        if (sound && bootSnapshot && existsSync(bootSnapshot.path) && isSnapshotWhole(bootSnapshot.path)) {
          const snapshot = bootSnapshot
          // Cleared before the wait, so that a later report does not put the boot copy back in
          // place of a younger one.
          bootSnapshot = null
          await rememberSoundSnapshot(environment, snapshot)
        }
      },

      schedule_restore: async ({ name }) => {
        if (!isWindows(environment)) return false
        // The form of the name is checked first because it becomes part of a path: '../outside'
        // could lead to a folder that exists.
        if (!isSnapshotName(name) || !existsSync(path.join(getBackupDir(environment), name))) {
          throw new Error(`Backup nao encontrado: ${name}`)
        }
        await writeFileWhole(getFlagPath(environment), name)
        return true
      },
      claim_recovery_attempt: async () => {
        if (!isWindows(environment)) return false
        const count = readCount(getRecoveryPendingPath(environment))
        if (count >= MAX_RECOVERIES) {
          // Stays until `clear_recovery_state`, and is what `is_recovery_blocked` looks for.
          await writeFileWhole(getRecoveryBlockedPath(environment), '1')
          return false
        }
        await writeFileWhole(getRecoveryPendingPath(environment), String(count + 1))
        return true
      },
      is_recovery_blocked: () => existsSync(getRecoveryBlockedPath(environment)),
      clear_recovery_state: async () => {
        if (!isWindows(environment)) return false
        for (const file of [getRecoveryPendingPath(environment), getRecoveryBlockedPath(environment)]) {
          // `force` lets a file that does not exist pass without an error.
          await rm(file, { force: true })
        }
        return true
      },

      read_backup_config: () => readConfig(environment),
      write_backup_config: config => isWindows(environment) && writeConfig(environment, config),
    },
  }
}

/** Anything but a positive whole number counts as none. */
function readCount(file: string): number {
  try {
    const text = readFileSync(file, 'utf8').trim()
    // '2' gives 2, while '-3' and an empty file give 0: an unreadable count permits recoveries and
    // does not block them.
    return /^\d+$/.test(text) ? Number(text) : 0
  } catch {
    return 0
  }
}

/** Deletes every snapshot, the flags and the shell's configuration file; false where no snapshots are kept. */
export async function clearSnapshots(environment: Environment): Promise<boolean> {
  if (!isWindows(environment)) return false
  const targets = [
    getBackupDir(environment),
    getFlagPath(environment),
    getRestoreInProgressPath(environment),
    getRecoveryPendingPath(environment),
    getRecoveryBlockedPath(environment),
    path.join(environment.productFolder, CONFIG_FILE),
    path.join(environment.productFolder, SOUND_SNAPSHOT_FILE),
  ]
  // One after the other: a target that cannot be deleted rejects the call and leaves those after
  // it in place.
  for (const target of targets) await rm(target, { recursive: true, force: true })
  return true
}
