/*
 * Starts a browser of its own for a device and gives tests the page to drive, and two ways to end
 * it: an orderly close and a sudden kill. The profile lies under the data folder, so opening again
 * with the same folder finds what the page had stored.
 */
import path from 'node:path'
import puppeteer, { type Browser, type Page } from 'puppeteer-core'
import { findBrowser } from '../../shell/host/findBrowser'
import { installBridge } from '../../standins/android/installBridge'
import type { AndroidDevice } from '../../standins/android/startDevice'
import { KEEP_NAMES, SCREEN } from './ShellProcess'

/** The application's page on an Android device: no shell stands behind it, and the system may end it at any moment. */
export class DeviceWindow {
  private constructor(
    readonly page: Page,
    readonly browser: Browser,
  ) {}

  static async open(device: AndroidDevice, dataFolder: string): Promise<DeviceWindow> {
    const browser = await puppeteer.launch({
      executablePath: findBrowser(undefined) ?? undefined,
      userDataDir: path.join(dataFolder, 'profile'),
      defaultViewport: SCREEN,
      args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
    })
    const [page] = await browser.pages()
    // Both scripts go in before the address is opened, since they run in documents that load
    // afterwards.
    await page.evaluateOnNewDocument(KEEP_NAMES)
    await page.evaluateOnNewDocument(installBridge)
    await page.goto(device.url)
    return new DeviceWindow(page, browser)
  }

  get isAttached(): boolean {
    return this.browser.connected
  }

  async attach(): Promise<void> {}

  async quit(): Promise<void> {
    await this.browser.close()
  }

  async kill(): Promise<void> {
    // Listens before the signal is sent, so the exit can't be missed, and returns once the process
    // has let go of the profile.
    const ended = new Promise(resolve => this.browser.process()?.once('exit', resolve))
    this.browser.process()?.kill('SIGKILL')
    await ended
  }
}
