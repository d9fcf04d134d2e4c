/*
 * Takes the snapshot keeper through several starts, with a clock that the tests move by hand, and
 * checks which data come back. `start` carries out a scheduled restore, makes a new keeper and
 * takes its boot snapshot; that keeper stays in `run` and answers requests until the next start.
 * The database is a single file, CURRENT, whose text tells which data are in place.
 */
import { rmSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { createTestEnvironment, type TestEnvironment } from '../testing/createTestEnvironment'
import { readFiles, writeFiles } from '../testing/files'
import { clearSnapshots, keepSnapshots, type SnapshotKeeper } from './recovery'
import { processRestoreFlag } from './restore'

let environment: TestEnvironment
let run: SnapshotKeeper
const page = { emit: () => {}, onGone: () => () => {} }

beforeEach(() => {
  environment = createTestEnvironment()
})

/** A start of the program, an hour after the last one. */
async function start(): Promise<void> {
  environment.time += 3_600_000
  // Comes before the keeper, so that the boot snapshot copies the restored data and not those they
  // replace.
  await processRestoreFlag(environment)
  run = keepSnapshots(environment)
  // Puts the boot snapshot one millisecond after the keeper's `startedAt`, so it does not count as
  // older than this start.
  environment.time += 1
  await run.takeBootSnapshot()
}
const setDatabase = (content: string) => writeFiles(environment.userDataFolder, { IndexedDB: { CURRENT: content } })
const getDatabase = () => (readFiles(environment.userDataFolder).IndexedDB as { CURRENT: string }).CURRENT
const findSound = (sound: boolean) => run.answers.mark_database_sound({ sound }, page)
async function takeSnapshot(): Promise<unknown> {
  // Snapshots are named after the time, so a minute's step keeps this one apart from the boot
  // snapshot.
  environment.time += 60_000
  return run.answers.take_snapshot(undefined, page)
}
/** What an automatic recovery does, by the next start. */
async function recover(): Promise<void> {
  const snapshot = await run.answers.get_recovery_snapshot(undefined, page)
  await run.answers.claim_recovery_attempt(undefined, page)
  // Only sets the flag; the data change in `start`. Without a snapshot the name is empty, which is
  // refused with an error.
  await run.answers.schedule_restore({ name: snapshot?.name ?? '' }, page)
  await start()
}

test('damage found at a start brings back the last sound data, not the copy of the damage', async () => {
  setDatabase('100 vendas')
  await start()
  await findSound(true)
  await takeSnapshot()
  setDatabase('quebrado')
  // Two starts on broken data add boot and shutdown copies of them. Neither start reports a sound
  // database, so the remembered snapshot is still one of '100 vendas'.
  for (const _ of ['aberto', 'fechado e aberto outra vez']) {
    await start()
    await run.takeShutdownSnapshot()
  }
  await recover()
  expect(getDatabase()).toBe('100 vendas')
})

test('a snapshot counts as sound only after its own data were', async () => {
  setDatabase('ontem')
  await start()
  await findSound(true)
  setDatabase('hoje')
  // The last report still says sound, so this copy takes the place of the boot copy of 'ontem' as
  // the remembered one.
  await takeSnapshot()
  // From here on new copies are not remembered, and the one of 'quebrado' cannot displace the one
  // of 'hoje'.
  await findSound(false)
  setDatabase('quebrado')
  await takeSnapshot()
  await recover()
  expect(getDatabase()).toBe('hoje')
})

test('after the screen died nothing is known until it opened its database again', async () => {
  setDatabase('bom')
  await start()
  await findSound(true)
  // The copy of 'duvidoso' is still made, but the boot copy of 'bom' stays the remembered one.
  run.forgetSoundness()
  setDatabase('duvidoso')
  await takeSnapshot()
  await recover()
  expect(getDatabase()).toBe('bom')
})

test('without a word on soundness the newest snapshot older than this start is restored', async () => {
  setDatabase('ontem')
  await start()
  setDatabase('quebrado')
  // This start's boot copy holds 'quebrado' and is younger than the start itself, so the choice
  // falls on the copy of the first start.
  await start()
  await recover()
  expect(getDatabase()).toBe('ontem')
})

test('one full copy at a time; a second request is refused at once', async () => {
  setDatabase('x')
  await start()
  // The first call marks its copy as running before it waits for anything; the second finds that
  // mark and gets false, not an error.
  expect(await Promise.all([takeSnapshot(), takeSnapshot()])).toEqual([expect.objectContaining({}), false])
})

test('a run ends only after the copy that was under way, which the next one would mix with restored data', async () => {
  setDatabase('x')
  await start()
  const copy = takeSnapshot()
  // `copy` has not been awaited yet, so the snapshot can only be there if `finishCopy` waited for
  // it.
  await run.finishCopy()
  const { backups } = readFiles(environment.productFolder)
  expect(Object.keys(backups ?? {})).toContain(`quenvar-${environment.time}`)
  expect(await copy).toMatchObject({ name: `quenvar-${environment.time}` })
})

test('two recoveries between sound starts, the third is refused and blocks them', async () => {
  await start()
  const claim = () => run.answers.claim_recovery_attempt(undefined, page)
  // The counts 0 and 1 let a claim pass; at 2 the claim writes the blocking file instead.
  expect([await claim(), await claim(), await claim()]).toEqual([true, true, false])
  expect(await run.answers.is_recovery_blocked(undefined, page)).toBe(true)
  await run.answers.clear_recovery_state(undefined, page)
  expect(await run.answers.is_recovery_blocked(undefined, page)).toBe(false)
  expect(await claim()).toBe(true)
  // Neither text is made of digits alone, so both count as 0 and the claim passes.
  for (const count of ['-3', 'muitas']) {
    writeFiles(environment.productFolder, { '.recovery-pending': count })
    expect(await claim()).toBe(true)
  }
})

test('only names of existing snapshots are scheduled', async () => {
  // The temporary folder and `outside` do exist, so their refusal must come from the form of the
  // name and not from a missing folder.
  writeFiles(environment.productFolder, { backups: { '.tmp-backup-1': {}, 'quenvar-1': {} }, outside: {} })
  await start()
  for (const name of ['quenvar-2', '.tmp-backup-1', '../outside', '']) {
    await expect(async () => run.answers.schedule_restore({ name }, page)).rejects.toThrow(
      `Backup nao encontrado: ${name}`,
    )
  }
})

test('clearing everything leaves nothing that a later start could trip over', async () => {
  setDatabase('x')
  await start()
  // Makes the keeper remember its boot snapshot, so that this record has to be cleared as well.
  await findSound(true)
  writeFiles(environment.productFolder, {
    '.backup-config.json': '{}',
    '.restore-in-progress': '2',
    'settings.json': '{}',
  })
  await clearSnapshots(environment)
  expect(readFiles(environment.productFolder)).toEqual({ 'settings.json': '{}' })
})

test('off Windows every request answers without touching a file', async () => {
  environment.platform = 'linux'
  setDatabase('x')
  await start()
  // With the folder gone, any request that wrote something would bring it back, and the last check
  // would see it.
  rmSync(path.join(environment.productFolder), { recursive: true })
  const { answers } = run
  expect(await answers.take_snapshot(undefined, page)).toBe(false)
  expect(await answers.list_snapshots(undefined, page)).toEqual([])
  expect(await answers.schedule_restore({ name: 'quenvar-1' }, page)).toBe(false)
  expect(await answers.claim_recovery_attempt(undefined, page)).toBe(false)
  expect(await answers.write_backup_config({ enabled: true }, page)).toBe(false)
  expect(readFiles(path.dirname(environment.productFolder))).toEqual({})
})
