import { canBuildCardLibrary } from '../standins/card/installLibrary'
import { installSystemPackages } from './installSystemPackages'

export const NO_COMPILER = 'Falta um compilador C para a biblioteca de cartões: instale gcc e libc6-dev.'

/** Whether the stand-in of the card library can be built. Debian's compiler is installed when this user may. */
export function findCompiler(): boolean {
  if (!canBuildCardLibrary()) installSystemPackages('gcc', 'libc6-dev')
  return canBuildCardLibrary()
}
