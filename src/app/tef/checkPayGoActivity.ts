import { isAndroid, isDesktopShell } from '@/helper/Function/platform'

/** Answers where the TEF client can be reached at all; fails on any other system. */
export async function checkPayGoActivity(): Promise<true> {
  if (isDesktopShell() || isAndroid()) return true
  throw new Error('Não é possível verificar a atividade do PayGo no sistema operacial atual.')
}
