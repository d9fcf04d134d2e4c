/*
 * Builds the dialogs that stop start-up when the local database cannot be used. A failure to open
 * picks its text by error type and offers a restart. Data written by a newer version lead instead
 * to a search for an update, whose progress and result are written into the dialog already on
 * screen. Both take the support code from the caller, who has to create it once and use the same
 * one in the report of the failure.
 */
import { sendToShell } from '@/core/shell'
import { dialogHide, dialogShow, dialogUpdate } from '@/core/slices/dialogQueue'
import type { DialogButton } from '@/core/slices/HelperDialog'
import { HelperUpdaterWindows } from '@/core/slices/HelperUpdaterWindows'
import type { AppThunk } from '@/core/store'
import type { DatabaseErrorType } from '@/helper/Database/databaseErrors'
import { restartApp } from '@/helper/Function/appWindow'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { isDesktopShell } from '@/helper/Function/platform'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { checkWindowsUpdate, type WindowsUpdateResult } from '@/login/update/checkWindowsUpdate'

/**
 * Dialog texts are markup, so a value from outside has to be escaped before it is joined in.
 */
const PARAGRAPH = '<br/><br/>'

/**
 * The support code is not part of these texts: it is added as the last paragraph when the dialog
 * is shown.
 */
interface BlockerText {
  title: string
  paragraphs: string[]
}

/**
 * Has no full stop, because the sentence goes on where it is used.
 */
const DO_NOT_REINSTALL = 'Não apague nem reinstale o Quenvar. Feche completamente o aplicativo'

/**
 * An error type without an entry gets `OTHER_FAILURE`, so a new type compiles without a text of
 * its own. The `unavailable` entry says that there is no usable copy, and so holds only without a
 * backup.
 */
const OPEN_BLOCKERS: Partial<Record<DatabaseErrorType, BlockerText>> = {
  storage_full: {
    title: 'Sem espaço para abrir o banco local',
    paragraphs: [
      'O computador não tem espaço disponível para abrir ou atualizar os dados do caixa.',
      'Libere espaço em arquivos temporários, Downloads e Lixeira. Não apagamos o banco e não vamos restaurar uma cópia antiga neste caso, para preservar vendas que ainda possam não ter sido sincronizadas.',
      'Depois, tente abrir o Quenvar novamente.',
    ],
  },
  unavailable: {
    title: 'Banco local indisponível',
    paragraphs: [
      'O banco local não pôde ser acessado e não há uma cópia local utilizável para recuperação automática.',
      `${DO_NOT_REINSTALL}, verifique se há espaço no computador e tente abrir novamente. Se continuar, informe o código ao suporte para orientar a recuperação sem acesso remoto.`,
    ],
  },
  timeout: {
    title: 'O banco local demorou para responder',
    paragraphs: [
      'O computador demorou mais que o esperado para liberar o banco local.',
      'Feche outros programas, aguarde alguns segundos e tente abrir o Quenvar novamente. Se o problema continuar, informe o código ao suporte.',
    ],
  },
  transient: {
    title: 'Falha temporária no banco local',
    paragraphs: [
      'O banco local não respondeu após algumas tentativas automáticas.',
      'Feche completamente o Quenvar, aguarde alguns segundos e tente abrir novamente. Se o problema continuar, informe o código ao suporte.',
    ],
  },
}

/**
 * Takes the place of the `unavailable` entry when a backup exists, since that entry would deny it.
 */
const UNAVAILABLE_WITH_BACKUP: BlockerText = {
  title: 'Banco local indisponível',
  paragraphs: [
    'O banco local não pôde ser acessado, mas a recuperação automática não conseguiu ser iniciada.',
    'Não apague os dados do Quenvar. Feche completamente o aplicativo, verifique se há espaço no computador e tente abrir novamente. Se continuar, informe o código ao suporte para localizar o registro da falha.',
  ],
}

const OTHER_FAILURE: BlockerText = {
  title: 'Não foi possível abrir o banco local',
  paragraphs: [
    'O Quenvar não conseguiu abrir o banco local.',
    'Não apague nem reinstale o aplicativo. Feche completamente o Quenvar e tente abrir novamente. Se o problema continuar, informe o código ao suporte para orientar a recuperação sem acesso remoto.',
  ],
}

/** The code on a blocking screen, by which support finds the report of the same failure. */
export function createDatabaseErrorCode(): string {
  // The current milliseconds in base 36: 1700000000000 gives DB-LOYW3V28, and reading the part
  // after the dash in base 36 gives the time back. A later call gives another code.
  return `DB-${Date.now().toString(36).toUpperCase()}`
}

/** The local database did not open: nothing goes on until the application starts again. */
export function showDatabaseOpenBlocker(
  errorType: DatabaseErrorType,
  backupAvailable: boolean,
  code: string,
): AppThunk {
  return dispatch => {
    // The backup matters for `unavailable` alone. With `storage_full` and a backup, the text is
    // still the one about freeing space.
    const blocker =
      errorType === 'unavailable' && backupAvailable
        ? UNAVAILABLE_WITH_BACKUP
        : (OPEN_BLOCKERS[errorType] ?? OTHER_FAILURE)
    // The only button restarts the whole application; opening the database is not tried again from
    // here.
    dispatch(
      dialogShow({
        title: blocker.title,
        text: [...blocker.paragraphs, `Código: ${code}`].join(PARAGRAPH),
        buttons: [{ text: 'Tentar novamente', icon: 'undo', hotkey: 'enter', onClick: () => restartApp() }],
      }),
    )
  }
}

/**
 * Also the mark by which `showStatus` recognises its own dialog in the queue, so updates must
 * leave the title as it is.
 */
const VERSION_BLOCKER_TITLE = 'Atualize o Quenvar para continuar'
const VERSION_BLOCKER_PARAGRAPHS = [
  'Os dados deste caixa foram gravados por uma versão mais nova do Quenvar do que a instalada neste computador. Reiniciar o aplicativo não resolve: é preciso atualizar o Quenvar.',
  'Os dados do caixa são mantidos na atualização. Não apague nem reinstale o Quenvar por conta própria.',
]
const SEARCHING_STATUS = 'Buscando e baixando a atualização, aguarde...'
const FRONT_POLL_MS = 500

/** Offers a newer version of the program where the data were written by one: this version must not open them. */
export function showVersionUpdateBlocker(code: string): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // An update replaces the whole text, so the fixed paragraphs and the code are put around every
    // new status.
    const withStatus = (status: string) => [...VERSION_BLOCKER_PARAGRAPHS, status, `Código: ${code}`].join(PARAGRAPH)
    const understood: DialogButton = {
      text: 'Entendi',
      icon: 'check',
      hotkey: 'enter',
      // The dialog is opened with `hideOnButtonClick: false`, so this button has to hide it
      // itself.
      onClick: () => dispatch(dialogHide()),
    }

    // Outside the desktop shell no update is searched for: the dialog only tells what to do, and
    // the promise ends without waiting for an answer.
    if (!isDesktopShell()) {
      dispatch(
        dialogShow({
          title: VERSION_BLOCKER_TITLE,
          text: withStatus('Instale a versão atual do aplicativo ou entre em contato com o suporte.'),
          buttons: [{ text: 'Entendi', icon: 'check', hotkey: 'enter' }],
        }),
      )
      return
    }

    const showStatus = async (status: string, buttons: DialogButton[]) => {
      // `dialogUpdate` is not told which dialog to change. While another one is in front, the
      // status waits, looking again every half second, or it would overwrite that other message.
      while (getState().HelperDialog.dialogs[0]?.title !== VERSION_BLOCKER_TITLE) await sleep(FRONT_POLL_MS)
      dispatch(dialogUpdate({ text: withStatus(status), buttons }))
    }
    const tryUpdate = async () => {
      // A rejected check becomes an ordinary failed result, so that it is logged and offers
      // another try like any other failure.
      const result = await checkWindowsUpdate().catch(
        (error: Error): WindowsUpdateResult => ({ ok: false, reason: error.message }),
      )
      // Logged before the dialog is touched, since `showStatus` may wait long behind another
      // dialog.
      writeNativeLog(
        `event=version_downgrade_update|ok=${result.ok}|status=${result.ok ? result.status : result.reason}`,
      )
      if (!result.ok) {
        await showStatus('Não foi possível baixar a atualização. Verifique a conexão com a internet e tente de novo.', [
          {
            text: 'Tentar de novo',
            icon: 'undo',
            hotkey: 'enter',
            // The buttons are taken away before the new search starts, so a second press cannot
            // start another one beside it.
            onClick: () => showStatus(SEARCHING_STATUS, []).then(tryUpdate),
          },
        ])
      } else if (result.status === 'baixado') {
        // The version may be missing: with 2.5.0 the text reads "A atualização (versão 2.5.0) está
        // pronta", without it "A atualização está pronta".
        const version = result.version ? ` (versão ${escapeHtml(result.version)})` : ''
        await showStatus(
          `A atualização${version} está pronta. Clique em "Atualizar agora": o Quenvar reinicia sozinho para instalar.`,
          [
            {
              text: 'Atualizar agora',
              color: 'success',
              icon: 'check',
              hotkey: 'enter',
              onClick: () => sendToShell('restart_and_install'),
            },
          ],
        )
      } else {
        // Every other successful status ends here, with nothing to install, so the button only
        // closes the dialog.
        await showStatus(
          'Não há uma versão mais nova disponível para instalar. Entre em contato com o suporte informando o código.',
          [understood],
        )
      }
    }

    dispatch(HelperUpdaterWindows.updateReducer({ silent: true }))
    // Has to be queued before `tryUpdate`, whose `showStatus` waits until this title is in front.
    // It has no buttons while the search runs, and stays open when a later one is pressed, so that
    // the next status has a dialog to go to.
    dispatch(
      dialogShow({
        title: VERSION_BLOCKER_TITLE,
        text: withStatus(SEARCHING_STATUS),
        buttons: [],
        hideOnButtonClick: false,
      }),
    )
    // The promise settles once the first result is on screen; tries started from the button run
    // after it.
    await tryUpdate()
  }
}
