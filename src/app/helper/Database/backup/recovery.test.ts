// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startRecord } from '@/core/shell'
import { type AppStore, createAppStore } from '@/core/store'
import { dropDatabase, openDatabase } from '@/helper/Database/openDatabase'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import * as restoring from './recovery'
import * as shellConfig from './shellConfig'
import * as snapshots from './snapshots'

/** The shell's side, kept as small as the questions need it. */
const SNAPSHOTS = [
  { name: 'quenvar-2000', path: '/backups/quenvar-2000', timestamp: 2_000 },
  { name: 'quenvar-1000', path: '/backups/quenvar-1000', timestamp: 1_000 },
]
/**
 * The shell's replies by request name. A test changes entries before it starts the recovery; a
 * name without an entry gives undefined.
 */
let answers: Record<string, unknown>
/**
 * What the shell was sent or asked, in order; a request with data has it as JSON after its name.
 */
let told: string[]

beforeEach(() => {
  told = []
  answers = {
    list_snapshots: SNAPSHOTS,
    // The newest one was taken of the damage.
    get_recovery_snapshot: SNAPSHOTS[1],
    claim_recovery_attempt: true,
    schedule_restore: true,
    is_recovery_blocked: false,
  }
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.useRealTimers()
  globalThis.shell = undefined
})

/** A fresh run of the program: one run recovers at most once. */
function startProgram(platform = 'win32', enableBackupRecovery = true) {
  // The flag belongs to the module and outlives a test; left true, it would make triggerRecovery
  // return false at once.
  restoring.recovery.started = false
  startRecord.platform = platform
  globalThis.shell = {
    start: startRecord,
    on: () => () => {},
    send: name => told.push(name),
    request: async (name, data) => {
      told.push(data ? `${name} ${JSON.stringify(data)}` : name)
      return answers[name]
    },
  }
  const store = createAppStore()
  // showRecoveryDialog finds the store through this global and silently shows nothing without it.
  globalThis.dispatch = store.dispatch as AppStore['dispatch']
  void store.dispatch(saveSettings({ system: { enableBackupRecovery } }))
  const recover = async () => {
    // Not awaited here: triggerRecovery sleeps 5,000 ms on the faked clock, so awaiting it first
    // would hang. Advancing by 6,000 ms carries it past the warning.
    const recovery = restoring.triggerRecovery('canary')
    await vi.advanceTimersByTimeAsync(6_000)
    return recovery
  }
  const dialogs = () => store.getState().HelperDialog.dialogs.map(dialog => dialog.title)
  return { ...restoring, ...shellConfig, ...snapshots, recover, dialogs }
}

test('a failing database gets its last good copy back, not the copy of the damage', async () => {
  const { recover, dialogs } = startProgram()
  expect(await recover()).toBe(true)
  expect(told).toContain('schedule_restore {"name":"quenvar-1000"}')
  expect(told.at(-1)).toBe('restart_app')
  expect(dialogs()).toEqual(['Recuperando dados'])
  // The flag stays set after a successful recovery, so the second call leaves before it shows a
  // dialog or asks the shell.
  expect(await recover()).toBe(false)
})

/**
 * Each change is laid over the good answers of beforeEach. A claim answered false and one answered
 * null end alike, since dbRestoreBackup goes on only when the answer is exactly true. Both fail
 * after the warning and so show two dialogs, while an empty list is noticed before it and shows
 * none.
 */
const REFUSALS = [
  {
    name: 'after two recoveries that did not help the program says so',
    change: { is_recovery_blocked: true },
    result: 'blocked',
    dialogs: ['Recuperação automática interrompida'],
  },
  {
    name: 'a third recovery is refused',
    change: { claim_recovery_attempt: false },
    result: false,
    dialogs: ['Recuperando dados', 'Recuperação não concluída'],
  },
  {
    name: 'a recovery that could not be counted is not made: it might never end',
    change: { claim_recovery_attempt: null },
    result: false,
    dialogs: ['Recuperando dados', 'Recuperação não concluída'],
  },
  {
    name: 'without a copy the caller deals with the failure',
    change: { list_snapshots: [] },
    result: false,
    dialogs: [],
  },
]
for (const { name, change, result, dialogs } of REFUSALS) {
  test(name, async () => {
    Object.assign(answers, change)
    const program = startProgram()
    expect(await program.recover()).toBe(result)
    expect(program.dialogs()).toEqual(dialogs)
    expect(told).not.toContain('restart_app')
  })
}

test('only a database that closes by itself is a reason to recover', async () => {
  startProgram()
  const failure = Object.assign(new Event('unhandledrejection'), {
    reason: Object.assign(new Error('The database connection is closing.'), { name: 'InvalidStateError' }),
  })
  // Opening and dropping the database run on the real clock; the faked one returns before the
  // second event, whose recovery has to sleep.
  vi.useRealTimers()
  await openDatabase()
  await dropDatabase()
  // The database was dropped on purpose here, so the same error must not count as damage.
  dispatchEvent(failure)
  expect(restoring.recovery.started).toBe(false)
  await openDatabase()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  dispatchEvent(failure)
  // Can be checked without waiting, because triggerRecovery sets the flag before its first await.
  expect(restoring.recovery.started).toBe(true)
  // Lets the recovery just started run past its warning, so that it does not reach into the next
  // test.
  await vi.advanceTimersByTimeAsync(6_000)
})

test('switched off in the settings, nothing is restored', async () => {
  const program = startProgram('win32', false)
  expect(await program.recover()).toBe(false)
  expect(program.dialogs()).toEqual([])
})

test('on another system no copy is touched', async () => {
  const program = startProgram('linux')
  expect(await program.dbBackupFull()).toBe(false)
  expect(await program.listBackups()).toEqual([])
  expect(await program.recover()).toBe(false)
  // Matches the request name only, such as list_snapshots or claim_recovery_attempt, not the data
  // behind it.
  expect(told.filter(request => /^\w*(snapshot|recovery)/.test(request))).toEqual([])
})

test('the flag of the video acceleration is taken note of once, and the rest of the file stays', async () => {
  answers.read_backup_config = {
    enabled: true,
    disableHardwareAcceleration: true,
    hardwareAccelerationAutoDisabled: true,
  }
  const program = startProgram()
  expect(await program.dbConsumeHardwareAccelerationAutoFlag()).toBe(true)
  // The whole file is written back without the flag, so the next call finds none and answers
  // false.
  expect(told).toContain('write_backup_config {"enabled":true,"disableHardwareAcceleration":true}')
})
