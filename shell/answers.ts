import type { ShellMessageName, ShellMessages, ShellRequestName, ShellRequests } from './channels'
import type { PageLoad } from './host/pageLoad'

/** What the shell does for each request: the compiler finds the one that nobody answers. */
export type ShellAnswers = {
  [Name in ShellRequestName]: (
    data: Parameters<ShellRequests[Name]>[0],
    page: PageLoad,
  ) => ReturnType<ShellRequests[Name]> | Promise<ReturnType<ShellRequests[Name]>>
}

/** What the shell does for each message. */
export type ShellListeners = {
  [Name in ShellMessageName]: (data: ShellMessages[Name], page: PageLoad) => unknown
}
