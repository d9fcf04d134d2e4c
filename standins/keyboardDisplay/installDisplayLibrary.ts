import { execFileSync, spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'

/** The library is compiled on the spot, which takes Linux and a C compiler. */
export const canBuildDisplayLibrary = process.platform === 'linux' && spawnSync('cc', ['--version']).status === 0

const SOURCE = `
#include <stdio.h>
#include <unistd.h>
static void show(const char *text) {
  if (access(FOLDER "/unplugged", F_OK) == 0) _exit(5);
  FILE *file = fopen(FOLDER "/shown", "a");
  fputs(text, file);
  fclose(file);
}
void Clear_Disp(void) { show("["); }
void Disp(const char *text) { show(text); }
void Cursor_Off(void) { show("]"); }
`

export type DisplayLibrary = {
  /** Every text so far, each in square brackets, one character per byte. */
  shown(): string
  /** From now on each call ends the process that makes it. */
  unplug(): void
}

/** Puts a library for the keyboard's display where support would install it. */
export function installDisplayLibrary(programDataFolder: string): DisplayLibrary {
  const folder = path.join(programDataFolder, 'QuenvarPDV')
  mkdirSync(folder, { recursive: true })
  const options = ['-shared', '-fPIC', `-DFOLDER=${JSON.stringify(folder)}`, '-o', path.join(folder, 'sk_access.so')]
  execFileSync('cc', [...options, '-x', 'c', '-'], { input: SOURCE })
  const shown = path.join(folder, 'shown')
  return {
    shown: () => (existsSync(shown) ? readFileSync(shown, 'latin1') : ''),
    unplug: () => writeFileSync(path.join(folder, 'unplugged'), ''),
  }
}
