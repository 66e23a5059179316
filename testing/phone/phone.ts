import { mkdirSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import type { FakeServer } from '../server/startFakeServer';
import { type AndroidBundle, App } from './app';
import { getViewName, getViewText, type ViewNode } from './screen';

type TextPattern = string | RegExp;
const matchesPattern = (name: TextPattern, text: string) =>
  typeof name === 'string' ? text === name : name.test(text);

/** After each tap, the phone's clock advances by this time, so that the next tap isn't a double tap. */
const touchIntervalMs = 400;

/**
 * A simulated Android phone on which TanDry is installed. Tests use it like a user: they tap, type and read the screen.
 */
export class Phone {
  readonly secrets = new Map<string, string>();
  readonly scheduledNotifications = new Map<string, { content: object; date: Date }>();
  /** The version of the Android API. For example, 28 means Android 9. */
  apiLevel = 34;
  online = true;
  /** If false, the phone can only be unlocked with a PIN. */
  hasFingerprintReader = true;
  /** Whether the phone accepts the user's fingerprint or PIN. */
  recognizesUser = true;
  /** The text of the receipt that the camera sees. */
  paper = '';
  /** URLs of replies that Android may store without encryption. This list must stay empty. */
  readonly cacheableUrls: string[] = [];
  /** The last file that the user shared from the app. The file picker returns this file. */
  sharedFile = { uri: '', name: '' };
  /** The difference between the phone's clock and the real time, in milliseconds. */
  clockAheadMs = 0;
  private app: App | null = null;
  /** The error that crashed the app, or null. */
  crashError: unknown = null;

  constructor(
    readonly build: AndroidBundle,
    /** The folder with the phone's files and databases. */
    readonly folder: string,
    readonly server: FakeServer,
  ) {
    for (const folderName of ['files', 'cache']) mkdirSync(`${folder}/${folderName}`, { recursive: true });
  }

  /** Starts the app. If it is already running, it is closed first. */
  async start(link: string | null = null): Promise<void> {
    this.kill();
    this.app = new App(this, link);
    await this.waitFor(() => this.texts().length > 0, 'the first text');
  }

  kill(): void {
    this.app?.end();
    this.app = null;
  }

  crash(error: unknown): void {
    this.crashError ??= error;
    this.kill();
  }

  get isOpen(): boolean {
    return this.app !== null;
  }

  /** Simulates that the user leaves the app and returns after the given time. The test doesn't have to wait. */
  async leaveAppFor(ms: number): Promise<void> {
    this.runningApp.emit('appStateDidChange', { app_state: 'background' });
    await pause(50);
    this.clockAheadMs += ms;
    this.runningApp.emit('appStateDidChange', { app_state: 'active' });
  }

  async see(text: TextPattern): Promise<void> {
    await this.waitFor(() => this.texts().some((visibleText) => matchesPattern(text, visibleText)), text);
  }

  async press(name: TextPattern): Promise<void> {
    const button = await this.waitFor(() => this.findButton(name), name);
    this.runningApp.screen.touch(button, Date.now() + this.clockAheadMs);
    await this.waitBetweenTouches();
  }

  /** Whether a switch, checkbox or option is on. */
  isOn(name: TextPattern): boolean {
    const { checked, selected } = this.findButton(name)?.props.accessibilityState ?? {};
    return Boolean(checked ?? selected);
  }

  /** Types a text into a field. The keyboard stays open. */
  async type(field: TextPattern, text: string): Promise<void> {
    const view = await this.waitFor(() => this.findField(field), field);
    this.runningApp.screen.type(view, text);
    await this.waitBetweenTouches();
  }

  async back(): Promise<void> {
    const { screen } = this.runningApp;
    const { window } = screen.findTopWindow();
    if (screen.keyboardIsOpen) screen.focus(null);
    else if (window) screen.sendEvent(window, 'topRequestClose');
    else this.runningApp.emit('hardwareBackPress');
    await this.waitBetweenTouches();
  }

  openLink(url: string): void {
    this.runningApp.emit('url', { url });
  }

  /** Returns all visible texts, in their order on the screen. */
  texts(): string[] {
    const visibleTexts: string[] = [];
    for (const [view, ancestors] of this.app?.screen.views() ?? []) {
      if (view.view === 'RCTText' && !ancestors.some(({ view }) => view === 'RCTText'))
        visibleTexts.push(getViewText(view));
      else if (view.props.accessibilityLabel) visibleTexts.push(getViewName(view));
    }
    return visibleTexts.filter(Boolean);
  }

  /** Counts how often the screen is rendered in the given time. */
  async countFrames(ms: number): Promise<number> {
    const { screen } = this.runningApp;
    const frameCountBefore = screen.frameCount;
    await pause(ms);
    return screen.frameCount - frameCountBefore;
  }

  private async waitBetweenTouches(): Promise<void> {
    this.clockAheadMs += touchIntervalMs;
    await pause(20);
  }

  private get runningApp(): App {
    if (!this.app) throw this.crashError ?? new Error('The app is closed.');
    return this.app;
  }

  private findButton(name: TextPattern): ViewNode | undefined {
    for (const [view] of this.runningApp.screen.views()) {
      const { onClick, accessibilityState } = view.props;
      if (onClick && !accessibilityState?.disabled && matchesPattern(name, getViewName(view))) return view;
    }
  }

  private findField(name: TextPattern): ViewNode | undefined {
    for (const [view] of this.runningApp.screen.views()) {
      if (/TextInput/.test(view.view) && matchesPattern(name, getViewName(view))) return view;
    }
  }

  private async waitFor<T>(find: () => T, description: TextPattern): Promise<NonNullable<T>> {
    const deadlineMs = Date.now() + 10_000;
    for (;;) {
      const result = this.runningApp && find();
      if (result) return result;
      if (Date.now() > deadlineMs)
        throw new Error(`"${description}" not found on the screen: ${JSON.stringify(this.texts())}`);
      await pause(10);
    }
  }
}
