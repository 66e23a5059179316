import { setImmediate as nextTurn } from 'node:timers/promises';
import { types } from 'node:util';
import { type Context, createContext, runInContext, type Script } from 'node:vm';

type AnyFunction = (...values: unknown[]) => unknown;
type AnyClass = new (...values: unknown[]) => object;

/** An object that the script and the native side hold together; the native side may tell the script of something. */
export abstract class Shared {
  declare emit: (event: string, ...values: unknown[]) => void;
}

interface Makers {
  Array: ArrayConstructor;
  Object: ObjectConstructor;
  Error: ErrorConstructor;
  Uint8Array: Uint8ArrayConstructor;
}

const isClass = (value: unknown): value is AnyClass =>
  typeof value === 'function' && /^class\b/.test(Function.prototype.toString.call(value));

/** One run of the app's script, in an engine of its own. Whatever crosses its border is made anew on the other side. */
export class Engine {
  readonly global: Context;
  alive = true;
  private readonly makers: Makers;
  private readonly classes = new Map<AnyClass, AnyClass>();
  private readonly twins = new WeakMap<object, object>();

  constructor(
    /** How far the phone's clock is ahead, in milliseconds. */
    private readonly ahead: () => number,
    private readonly onFault: (error: unknown) => void,
  ) {
    this.global = createContext({ ...this.timers(), TextEncoder, atob, btoa, clockAhead: ahead });
    this.makers = this.run('({ Array, Object, Error, Uint8Array })') as Makers;
    this.run(startingPoint);
  }

  run(script: string | Script): unknown {
    return typeof script === 'string' ? runInContext(script, this.global) : script.runInContext(this.global);
  }

  /** Runs what the phone calls in the script; an error that nobody catches ends the app. */
  call(task: () => unknown): void {
    if (!this.alive) return;
    try {
      task();
    } catch (error) {
      this.onFault(error);
    }
  }

  /**
   * A native module as the script sees it: with these names, of which `does` says what happens. What no journey needs
   * does nothing.
   */
  nativeModule(name: string, names: Set<string>, does: object = {}): Record<string, unknown> {
    const unheardOf = Object.keys(does).filter((key) => !names.has(key));
    if (unheardOf.length > 0) throw new Error(`No phone knows ${name}.${unheardOf.join()}`);
    const module = new this.global.expo.NativeModule();
    for (const key of names) {
      const value = Reflect.get(does, key) ?? function nothing() {};
      // React Native's own C++ works with the script's objects as they are.
      module[key] = name.endsWith('Cxx') ? value : this.toScript(value);
    }
    return module;
  }

  toScript(value: unknown): unknown {
    if (value instanceof Shared) return this.twins.get(value) ?? this.sharedWith(value);
    if (isClass(value)) return this.classOf(value);
    if (typeof value === 'function') return this.wrap(value as AnyFunction);
    return this.copy(value, this.makers, (inner) => this.toScript(inner));
  }

  private fromScript(value: unknown): unknown {
    if (typeof value === 'function') {
      return (...values: unknown[]) => this.call(() => value(...values.map((one) => this.toScript(one))));
    }
    if (typeof value !== 'object' || value === null) return value;
    // Some functions write into the bytes that they are given.
    if (ArrayBuffer.isView(value)) return Buffer.from(value.buffer, value.byteOffset, value.byteLength);
    if (types.isAnyArrayBuffer(value)) return Buffer.from(value);
    return this.twins.get(value) ?? this.copy(value, globalThis, (inner) => this.fromScript(inner));
  }

  private copy(value: unknown, made: Makers, inner: (value: unknown) => unknown): unknown {
    if (typeof value !== 'object' || value === null) return value;
    if (ArrayBuffer.isView(value)) return new made.Uint8Array(value as Uint8Array);
    if (types.isAnyArrayBuffer(value)) return new made.Uint8Array(new Uint8Array(value)).buffer;
    if (types.isNativeError(value)) return made.Object.assign(new made.Error(value.message), { ...value });
    if (Array.isArray(value)) return made.Array.from(value, inner);
    return made.Object.fromEntries(made.Array.from(Object.entries(value), ([key, one]) => [key, inner(one)]));
  }

  private wrap(does: AnyFunction): AnyFunction {
    const engine = this;
    return function called(this: object, ...values: unknown[]) {
      try {
        const self = engine.twins.get(this ?? engine);
        const given = does.apply(
          self,
          values.map((value) => engine.fromScript(value)),
        );
        return given instanceof Promise ? engine.later(given) : engine.toScript(given);
      } catch (error) {
        throw engine.toScript(error);
      }
    };
  }

  /** Native work is done on other threads: its answer comes in a later turn, or never when the app is gone. */
  private async later(given: Promise<unknown>): Promise<unknown> {
    const [answer] = await Promise.allSettled([given]);
    await nextTurn();
    if (!this.alive) return new Promise(() => {});
    if (answer.status === 'rejected') throw this.toScript(answer.reason);
    return this.toScript(answer.value);
  }

  private classOf(native: AnyClass): AnyClass {
    const known = this.classes.get(native);
    if (known) return known;
    const engine = this;
    const made = class extends (this.global.expo.SharedObject as AnyClass) {
      constructor(...values: unknown[]) {
        super();
        const [first] = values;
        engine.pair(
          first instanceof native ? first : new native(...values.map((one) => engine.fromScript(one))),
          this,
        );
      }
    };
    this.classes.set(native, made);
    for (const [from, to] of [
      [native.prototype, made.prototype],
      [native, made],
    ]) {
      for (const [key, { get, value }] of Object.entries(Object.getOwnPropertyDescriptors(from))) {
        if (key === 'constructor' || typeof (get ?? value) !== 'function') continue;
        const member = this.wrap(get ?? value);
        Object.defineProperty(to, key, get ? { get: member } : { value: member });
      }
    }
    return made;
  }

  private sharedWith(value: Shared): object {
    return new (this.classOf(value.constructor as AnyClass))(value);
  }

  private pair(native: object, shared: object): void {
    this.twins.set(native, shared);
    this.twins.set(shared, native);
    const { emit } = shared as Shared;
    (native as Shared).emit = (event, ...values) =>
      this.call(() => emit.call(shared, event, ...values.map((value) => this.toScript(value))));
  }

  private timers() {
    const task = (work: AnyFunction, values: unknown[]) => () => this.call(() => work(...values));
    const now = () => performance.now() + this.ahead();
    return {
      setTimeout: (work: AnyFunction, delay = 0, ...values: unknown[]) =>
        setTimeout(task(work, values), delay),
      setInterval: (work: AnyFunction, delay: number, ...values: unknown[]) =>
        setInterval(task(work, values), delay),
      setImmediate: (work: AnyFunction, ...values: unknown[]) => setImmediate(task(work, values)),
      clearTimeout: (timer: NodeJS.Timeout) => clearTimeout(timer),
      clearInterval: (timer: NodeJS.Timeout) => clearInterval(timer),
      clearImmediate: (timer: NodeJS.Immediate) => clearImmediate(timer),
      requestAnimationFrame: (work: AnyFunction) => setTimeout(() => this.call(() => work(now())), 16),
      cancelAnimationFrame: (timer: NodeJS.Timeout) => clearTimeout(timer),
      performance: { now, mark() {}, measure() {} },
    };
  }
}

/** What a phone has put in place before the app's first line runs. */
const startingPoint = `{
  const ahead = globalThis.clockAhead;
  delete globalThis.clockAhead;
  const now = Date.now;
  globalThis.Date = class Date extends globalThis.Date {
    constructor(...parts) { super(...(parts.length > 0 ? parts : [now() + ahead()])); }
    static now() { return now() + ahead(); }
  };

  class EventEmitter {
    #listeners = new Map();
    #of(event) {
      if (!this.#listeners.has(event)) this.#listeners.set(event, new Set());
      return this.#listeners.get(event);
    }
    addListener(event, listener) {
      this.#of(event).add(listener);
      return { remove: () => this.removeListener(event, listener) };
    }
    removeListener(event, listener) { this.#of(event).delete(listener); }
    removeAllListeners(event) { this.#of(event).clear(); }
    emit(event, ...values) { for (const listener of [...this.#of(event)]) listener(...values); }
    listenerCount(event) { return this.#of(event).size; }
  }
  class NativeModule extends EventEmitter {}
  class SharedObject extends EventEmitter { release() {} }
  class SharedRef extends SharedObject {}
  Object.assign(globalThis, {
    global: globalThis,
    window: globalThis,
    self: globalThis,
    expo: { EventEmitter, NativeModule, SharedObject, SharedRef, modules: {} },
  });
}`;
