import { mkdirSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import type { FakeServer } from '../server/startFakeServer';
import { App, type Build } from './app';
import { type Drawn, nameOf, textOf } from './screen';

type Name = string | RegExp;
const fits = (name: Name, text: string) => (typeof name === 'string' ? text === name : name.test(text));

/** From one touch to the next a hand takes as long, by the phone's clock: what comes sooner is a double tap. */
const handMs = 400;

/** An Android phone with TanDry on it, in the hands of a person. */
export class Phone {
  readonly secrets = new Map<string, string>();
  readonly scheduled = new Map<string, { content: object; at: Date }>();
  /** Which Android it has: 28 is Android 9. */
  apiLevel = 34;
  online = true;
  /** Whether it reads fingers, and not only a PIN. */
  hasReader = true;
  /** Whether the phone takes the finger on it for its owner's. */
  knowsPerson = true;
  /** What is written on the receipt before the camera. */
  paper = '';
  /** What the app asked for without a word on copies: Android may keep one, and anybody read it. */
  readonly copies: string[] = [];
  /** What the app has handed to the share sheet last, and what the person chooses when they are asked for a file. */
  file = { uri: '', name: '' };
  /** How far its clock has been moved on, in milliseconds. */
  ahead = 0;
  private app: App | null = null;
  /** What closed the app, if that was an error. */
  fault: unknown = null;

  constructor(
    readonly build: Build,
    /** Holds what the phone keeps. */
    readonly folder: string,
    readonly server: FakeServer,
  ) {
    for (const name of ['files', 'cache']) mkdirSync(`${folder}/${name}`, { recursive: true });
  }

  /** Opens the app, after ending it as Android does: without a word. */
  async start(link: string | null = null): Promise<void> {
    this.kill();
    this.app = new App(this, link);
    await this.until(() => this.texts().length > 0, 'a first word');
  }

  kill(): void {
    this.app?.end();
    this.app = null;
  }

  crash(error: unknown): void {
    this.fault ??= error;
    this.kill();
  }

  get isOpen(): boolean {
    return this.app !== null;
  }

  /** Turns to another app for so long. */
  async away(ms: number): Promise<void> {
    this.running.emit('appStateDidChange', { app_state: 'background' });
    await pause(50);
    this.ahead += ms;
    this.running.emit('appStateDidChange', { app_state: 'active' });
  }

  async see(text: Name): Promise<void> {
    await this.until(() => this.texts().some((one) => fits(text, one)), text);
  }

  async press(name: Name): Promise<void> {
    const button = await this.until(() => this.button(name), name);
    this.running.screen.touch(button, Date.now() + this.ahead);
    await this.moveHand();
  }

  /** Whether a switch is on, or a choice is taken. */
  isOn(name: Name): boolean {
    const { checked, selected } = this.button(name)?.props.accessibilityState ?? {};
    return Boolean(checked ?? selected);
  }

  /** Leaves the keyboard open, as Android does. */
  async type(field: Name, text: string): Promise<void> {
    const view = await this.until(() => this.field(field), field);
    this.running.screen.type(view, text);
    await this.moveHand();
  }

  async back(): Promise<void> {
    const { screen } = this.running;
    const { window } = screen.top();
    if (screen.keyboardIsOpen) screen.focus(null);
    else if (window) screen.tell(window, 'topRequestClose');
    else this.running.emit('hardwareBackPress');
    await this.moveHand();
  }

  openLink(url: string): void {
    this.running.emit('url', { url });
  }

  /** All that can be read, from top to bottom. */
  texts(): string[] {
    const texts: string[] = [];
    for (const [view, around] of this.app?.screen.views() ?? []) {
      if (view.view === 'RCTText' && !around.some(({ view }) => view === 'RCTText')) texts.push(textOf(view));
      else if (view.props.accessibilityLabel) texts.push(nameOf(view));
    }
    return texts.filter(Boolean);
  }

  /** How often the page is drawn in so long. */
  async framesIn(ms: number): Promise<number> {
    const { screen } = this.running;
    const before = screen.frames;
    await pause(ms);
    return screen.frames - before;
  }

  private async moveHand(): Promise<void> {
    this.ahead += handMs;
    await pause(20);
  }

  private get running(): App {
    if (!this.app) throw this.fault ?? new Error('The app is closed.');
    return this.app;
  }

  private button(name: Name): Drawn | undefined {
    for (const [view] of this.running.screen.views()) {
      const { onClick, accessibilityState } = view.props;
      if (onClick && !accessibilityState?.disabled && fits(name, nameOf(view))) return view;
    }
  }

  private field(name: Name): Drawn | undefined {
    for (const [view] of this.running.screen.views()) {
      if (/TextInput/.test(view.view) && fits(name, nameOf(view))) return view;
    }
  }

  private async until<T>(look: () => T, what: Name): Promise<NonNullable<T>> {
    const deadline = Date.now() + 10_000;
    for (;;) {
      const found = this.running && look();
      if (found) return found;
      if (Date.now() > deadline) throw new Error(`No ${what} here: ${JSON.stringify(this.texts())}`);
      await pause(10);
    }
  }
}
