/**
 * Everything that passes between the application and the shell: one list of names and types that both sides import.
 *
 * Bytes travel as text with one character per byte (Latin-1), which is how print commands and device frames are
 * written anyway.
 */

/** What the application asks of the shell and waits for. A refusal rejects with a `ShellError`. */
export type ShellRequests = {
  // Storage
  /** Answers once everything written to `storage` is on the disk. */
  flush_storage_data: () => void
  get_free_disk_space: () => number | null
  /** The next start deletes database, local storage, settings and snapshots before the window opens. */
  schedule_wipe: () => void

  // Files: names are relative to the product folder
  /** null when the file does not exist. */
  read_file: (data: { path: string }) => string | null
  /** Creates missing folders, replaces the file whole (or really appends to it), and answers its full path. */
  write_file: (data: { path: string; text: string; encoding?: FileEncoding; append?: boolean }) => string
  /** Deletes a file, or a folder with all its content; answers whether there was one. */
  delete_file: (data: { path: string }) => boolean
  /** null when the folder does not exist. */
  list_folder: (data: { path: string }) => FolderEntry[] | null
  /** Writes `<name>.xml` into the folder that the ticket gate's own program reads. */
  write_ticket_gate_file: (data: { folder: string; name: string; text: string }) => void

  // How far the shop's data had come, kept where no copy of them reaches
  /** null when nothing was noted yet. */
  read_data_mark: () => DataMark | null
  write_data_mark: (mark: DataMark) => void

  // Snapshots of the data folder. Off Windows: no snapshots, and every request answers false, null or an empty list.
  /** Newest first, only those that hold a local database. */
  list_snapshots: () => SnapshotEntry[]
  /** Copies the data folder now; false while another copy runs. */
  take_snapshot: () => SnapshotEntry | false
  /** The snapshot that an automatic recovery restores: the newest one known to be sound. */
  get_recovery_snapshot: () => SnapshotEntry | null
  /** The database of this run opened and shows no rollback (true), or failed (false): which snapshots are sound. */
  mark_database_sound: (data: { sound: boolean }) => void
  /** Restores that snapshot at the next start; refuses names that are not a snapshot. */
  schedule_restore: (data: { name: string }) => boolean
  /** Counts one scheduled recovery; false, and recovery blocked, when two already failed. */
  claim_recovery_attempt: () => boolean
  is_recovery_blocked: () => boolean
  clear_recovery_state: () => boolean
  /** `.backup-config.json`, which the shell reads before any window exists. */
  read_backup_config: () => BackupConfig
  write_backup_config: (data: BackupConfig) => boolean

  // Diagnostics
  /**
   * Evaluates a command of the support in the application, which may not do so by itself, and answers its value or its
   * failure as text. For authorized users only: who asks has made sure of that.
   */
  evaluate_command: (data: { command: string }) => string
  /** Evaluates a command that came from the Portal, if the installation's diagnostic key signed it. */
  evaluate_signed_command: (data: SignedCommand) => string

  // Updates
  /** Whether a downloaded version waits for `restart_and_install`. */
  is_update_ready: () => boolean

  // Crash queue, written by the shell alone
  read_pending_crashes: () => CrashRecord[]
  /** Takes the records that reached the Portal out of the queue. */
  remove_pending_crashes: (data: { records: CrashRecord[] }) => void

  // Hardware
  list_serial_ports: () => SerialPortInfo[]
  list_system_printers: () => SystemPrinter[]
  /** Opens the port; its bytes arrive as `serial_data`, its end as `serial_closed`. */
  serial_open: (data: SerialPortOptions) => SerialPortHandle
  serial_write: (data: { port: SerialPortHandle; bytes: string }) => void
  serial_close: (data: { port: SerialPortHandle }) => void
  /** One job at a time for each printer, in the order of the calls; answers when the printer took the bytes. */
  print_raw: (data: { connection: PrinterConnection; address: string; bytes: string }) => void
  /** Prints a page of HTML without a question on a printer of the system. */
  print_page: (data: { printer: string; html: string }) => void
  /** Calls the card library, which keeps its state between calls. */
  sitef_call: (data: { funcao: string; [argument: string]: unknown }) => unknown

  // The TEF clients that are spoken to through files; the shell alone knows their folders
  /** Begins an operation and its log; refuses when the client's folder is missing. */
  intpos_open: (data: { client: IntPosClient; operation: 'venda' | 'cancelamento' | 'administrativo' }) => void
  /** Deletes these files; false when there were none. */
  intpos_clear: (data: { client: IntPosClient; files: 'request' | 'replies' }) => boolean
  intpos_write: (data: { client: IntPosClient; text: string }) => void
  /** null while the file is not there. */
  intpos_read: (data: { client: IntPosClient; file: 'status' | 'reply' }) => string | null
  intpos_log: (data: { client: IntPosClient; file: 'request' | 'status' | 'reply'; text: string }) => void

  // Network
  /** The last IPv4 address of the machine that is not its own loopback. */
  get_local_ip_address: () => string | null
  /** Listens on every interface; connections arrive as `tcp_connection`. Rejects with code EADDRINUSE when taken. */
  tcp_listen: (data: { port: number }) => { server: TcpServerHandle; port: number }
  tcp_close_server: (data: { server: TcpServerHandle }) => void
  tcp_write: (data: { socket: TcpSocketHandle; bytes: string }) => void
  tcp_close: (data: { socket: TcpSocketHandle }) => void
}

/** What the application tells the shell; nothing comes back. */
export type ShellMessages = {
  /** `storage` sends these; nobody else needs to. */
  storage_write: StorageChange
  keyboard_screen_write: { text: string }
  check_updates: undefined
  restart_and_install: undefined
  restart_app: undefined
  app_version: undefined
  focus_app: undefined
  close_window: undefined
  shutdown_computer: undefined
  open_dev_tools: undefined
  set_full_screen: { active: boolean }
  /** Opens a page in the system's browser; only http: and https: addresses. */
  open_external_url: { url: string }
}

/** What the shell tells the application. */
export type ShellEvents = {
  update_available: { info: UpdateInfo }
  update_not_available: { info: UpdateInfo }
  download_progress: { totalFormated: string; percentProgress: string }
  update_downloaded: { version: string; localDownload: string }
  /** `error` for a failure of the updater, `message` for a check that could not be made. */
  update_error: { error?: { message: string }; message?: string }
  app_version: { version: string }

  serial_data: { port: SerialPortHandle; bytes: string }
  serial_closed: { port: SerialPortHandle; error: string | null }

  tcp_connection: { server: TcpServerHandle; socket: TcpSocketHandle; address: string; port: number }
  tcp_data: { socket: TcpSocketHandle; bytes: string }
  tcp_closed: { socket: TcpSocketHandle; error: string | null }
  /** The server stopped listening by itself. */
  tcp_server_failed: { server: TcpServerHandle; code: string; message: string }
}

/** Outside services, decided by the installation; an empty address turns that use off. */
export type ServiceAddresses = {
  /** Base address of the Portal, without "/api/device". */
  portalAddress: string
  /** Stands before the full address of an outside service; without it that service is called directly. */
  relayAddress: string
  companyRegistryAddress: string
  postalCodeAddress: string
}

export type IntPosClient = 'elgin' | 'paygo' | 'scope'

/** What an installation decides about cards and Pix. */
export type PaymentConfiguration = {
  /** The code under which the IntPos clients know the software house. */
  tefRegistrationCode: string
  pixProviderAddress: string
  /** The provider wants a payer for every Pix, and a customer at the counter names none. */
  pixPayerEmail: string
}

/** Facts that the page has before its first script runs, so that synchronous code can use them. */
export type StartRecord = ServiceAddresses &
  PaymentConfiguration & {
    /** `Quenvar` in the user's home folder: settings mirror, logs, snapshots. */
    productFolder: string
    /** The browser profile with the local database, of which snapshots are taken. */
    userDataFolder: string
    /** As Node.js names it: "win32", "linux", "darwin"; "android" on a device, "web" in a plain browser. */
    platform: string
    /** The operating system's version. */
    systemVersion: string
    deviceModel: string
    deviceManufacturer: string
    /** The program's version. */
    version: string
    /** 32 bytes in hexadecimal: protects the secret settings wherever they are stored. Empty: the page makes its own. */
    secretKey: string
    /** The service that has the fonts which the terminal doesn't carry. */
    fontServiceAddress?: string
    /** In place of the port that micro terminals know, where several terminals run on one machine. */
    microTerminalPort?: number
    /** The content of `storage` at this load of the page. */
    storage: Record<string, string>
  }

export type ShellRequestName = keyof ShellRequests
export type ShellMessageName = keyof ShellMessages
export type ShellEventName = keyof ShellEvents

export type FileEncoding = 'utf8' | 'latin1' | 'base64'
export type FolderEntry = { name: string; isFolder: boolean; size: number; modifiedAt: number }

/**
 * `signal` is the canary of the local database, `nextNumber` the number of the next coupon, and `seriesNumbers` has the last
 * numbers that the tax authority did not give.
 */
export type DataMark = {
  signal: number
  nextNumber: number
  nextBudgetNumber?: number
  seriesNumbers?: Record<string, number>
}

export type SnapshotEntry = { name: string; path: string; timestamp: number }

export type BackupConfig = {
  enabled?: boolean
  disableHardwareAcceleration?: boolean
  /** The shell turned video acceleration off by itself and the application has not yet taken note. */
  hardwareAccelerationAutoDisabled?: boolean
}

export type StorageSnapshot = {
  userDataPath: string
  userDataBytes: number
  /** The count stopped at its time budget, or a folder could not be listed. */
  userDataPartial: boolean
  freeDiskBytes: number | null
}

export type CrashRecord = {
  /** "renderer" is the application's own screen, "child" any other process. */
  kind: 'renderer' | 'child'
  reason: string
  exitCode: number | null
  url?: string
  serviceName?: string
  version: string
  memory: Record<string, number>
  storage: StorageSnapshot
  occurredAt: string
}

export type SerialPortInfo = { path: string; friendlyName?: string }
export type SystemPrinter = { name: string }
export type PrinterConnection = 'localport' | 'network' | 'system'

export type SerialPortOptions = {
  path: string
  baudRate: number
  dataBits?: 5 | 6 | 7 | 8
  parity?: 'none' | 'even' | 'odd' | 'mark' | 'space'
  stopBits?: 1 | 1.5 | 2
  rtscts?: boolean
  xon?: boolean
  xoff?: boolean
}

/** Handles belong to one load of the page: the shell closes what is open when the page reloads or dies. */
export type SerialPortHandle = number
export type TcpServerHandle = number
export type TcpSocketHandle = number

/** `signature` covers the four other fields; `expires` is an ISO time. */
export type SignedCommand = { idrequest: string; expires: string; command: string; signature: string }

/** The storage key under which the shell tells the page why not all data could be wiped. */
export const WIPE_FAILURE_KEY = 'wipeFailure'

/** The page's global function that runs a compiled command and answers its result as text. */
export const COMMAND_RUNNER = '__describeCommandResult'

export type UpdateInfo = { version: string; [field: string]: unknown }

/** null removes the key. `keep`: so many first characters of the old value stay, and `value` follows them. */
export type StorageChange = { key: string; value: string | null; keep?: number }

/** What stands behind the page and keeps its data: the shell on a desktop, the device's bridge on Android. */
export type PageHost = {
  start: StartRecord
  /** The page may end at any moment after this call; the next start record has the change all the same. */
  writeStorage: (change: StorageChange) => void
  /** Completes when every change so far would survive a power cut. */
  flushStorage: () => Promise<void>
  /** `evaluate_command` and `evaluate_signed_command`, with the same checks. */
  evaluateCommand: (command: string) => Promise<string>
  evaluateSignedCommand: (command: SignedCommand) => Promise<string>
}

/** What the shell puts into the page: `window.shell`. */
export type ShellBridge = {
  start: StartRecord
  request: (name: string, data: unknown) => Promise<unknown>
  send: (name: string, data: unknown) => void
  /** Answers the function that removes the listener. */
  on: (name: string, listener: (data: never) => void) => () => void
}
