/*
 * Runs the app's script in a separate node:vm context and translates values between it and native
 * code. The context has its own Array, Object and Error, so plain data is rebuilt with the
 * constructors of the receiving side, while Shared objects are paired with a script object and
 * keep their identity. A native call passes through wrapFunction, which converts the arguments
 * with fromScript and the result with toScript. Timers, events and callbacks enter the script
 * through call, which drops them once alive is false and hands their errors to onError.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { types } from 'node:util';
import { type Context, createContext, runInContext, type Script } from 'node:vm';

type AnyFunction = (...values: unknown[]) => unknown;
type AnyClass = new (...values: unknown[]) => object;

/** An object that JavaScript and native code share. It can send events to JavaScript. */
export abstract class Shared {
  /**
   * Assigned by linkObjects when the object gets its script counterpart, so it can't be called
   * before then, for example in a constructor.
   */
  declare emit: (event: string, ...values: unknown[]) => void;
}

/**
 * The constructors that copy needs from one side. The native globalThis fits this type too, so the
 * same method can copy in both directions.
 */
interface BuiltIns {
  Array: ArrayConstructor;
  Object: ObjectConstructor;
  Error: ErrorConstructor;
  Uint8Array: Uint8ArrayConstructor;
}

/**
 * Looks at the source text, which starts with "class" only for class syntax. Classes need this
 * separate check because they can't be called without new, as wrapFunction would do.
 */
const isClass = (value: unknown): value is AnyClass =>
  typeof value === 'function' && /^class\b/.test(Function.prototype.toString.call(value));

/** Simulates the JavaScript engine of the phone. */
export class Engine {
  readonly global: Context;
  alive = true;
  private readonly builtIns: BuiltIns;
  /**
   * Keeps one script class for each native class, so that instanceof gives the same answer for
   * objects created at different times.
   */
  private readonly classes = new Map<AnyClass, AnyClass>();
  /**
   * Holds each pair in both directions, from native to script and from script to native.
   */
  private readonly counterparts = new WeakMap<object, object>();

  constructor(
    /** The difference between the phone's clock and the real time, in milliseconds. */
    private readonly clockAheadMs: () => number,
    private readonly onError: (error: unknown) => void,
  ) {
    // The context gets clockAhead only for the setup script, which stores it for its Date class
    // and then deletes the global.
    this.global = createContext({
      ...this.createTimers(),
      TextEncoder,
      atob,
      btoa,
      clockAhead: clockAheadMs,
    });
    // The constructors have to come from inside the context. The parentheses make the braces an
    // object instead of a block.
    this.builtIns = this.run('({ Array, Object, Error, Uint8Array })') as BuiltIns;
    this.run(setupScript);
  }

  run(script: string | Script): unknown {
    return typeof script === 'string' ? runInContext(script, this.global) : script.runInContext(this.global);
  }

  /** Runs a JavaScript callback. An uncaught error crashes the app. */
  call(task: () => unknown): void {
    // Timers and replies can still arrive after the app has ended, and they are dropped here
    // without an error.
    if (!this.alive) return;
    try {
      task();
    } catch (error) {
      this.onError(error);
    }
  }

  /** Creates a native module. Functions without an implementation do nothing. */
  nativeModule(name: string, names: Set<string>, implementations: object = {}): Record<string, unknown> {
    // Makes a simulated function fail at the start if the build's module doesn't list it, so that
    // tests can't rely on a function the app wouldn't find.
    const unknownNames = Object.keys(implementations).filter((key) => !names.has(key));
    if (unknownNames.length > 0)
      throw new Error(`The Android module ${name} has no ${unknownNames.join(', ')}`);
    const module = new this.global.expo.NativeModule();
    for (const memberName of names) {
      const implementation = Reflect.get(implementations, memberName) ?? function nothing() {};
      // Modules that are written in C++ use JavaScript objects without copying them.
      module[memberName] = name.endsWith('Cxx') ? implementation : this.toScript(implementation);
    }
    return module;
  }

  toScript(value: unknown): unknown {
    // The order of these checks matters. A Shared object would otherwise be copied as plain data,
    // and a class would be wrapped as an ordinary function. An existing counterpart is reused, so
    // the script gets the same object each time.
    if (value instanceof Shared) return this.counterparts.get(value) ?? this.createScriptObject(value);
    if (isClass(value)) return this.scriptClassOf(value);
    if (typeof value === 'function') return this.wrapFunction(value as AnyFunction);
    return this.copy(value, this.builtIns, (inner) => this.toScript(inner));
  }

  private fromScript(value: unknown): unknown {
    if (typeof value === 'function') {
      // Native code gets no result from a script callback, because call returns nothing. Errors in
      // the callback go to onError and not to the native caller.
      return (...values: unknown[]) => this.call(() => value(...values.map((item) => this.toScript(item))));
    }
    if (typeof value !== 'object' || value === null) return value;
    // Doesn't copy the buffer, because some native functions write into it.
    if (ArrayBuffer.isView(value)) return Buffer.from(value.buffer, value.byteOffset, value.byteLength);
    if (types.isAnyArrayBuffer(value)) return Buffer.from(value);
    // Without the lookup, a script object that stands for a native one would arrive as a plain
    // copy without its methods.
    return this.counterparts.get(value) ?? this.copy(value, globalThis, (inner) => this.fromScript(inner));
  }

  /**
   * Copies arrays and objects recursively, so the data must not contain cycles. Primitive values
   * are returned as they are.
   */
  private copy(value: unknown, builtIns: BuiltIns, copyInner: (value: unknown) => unknown): unknown {
    if (typeof value !== 'object' || value === null) return value;
    if (ArrayBuffer.isView(value)) return new builtIns.Uint8Array(value as Uint8Array);
    // The inner array is a view of the old memory and the outer one copies it, so the new buffer
    // has the same length but is independent.
    if (types.isAnyArrayBuffer(value)) return new builtIns.Uint8Array(new Uint8Array(value)).buffer;
    // Keeps the message and the error's own enumerable properties, such as code. The result is a
    // plain Error, even if the original was of a subclass.
    if (types.isNativeError(value))
      return builtIns.Object.assign(new builtIns.Error(value.message), { ...value });
    if (Array.isArray(value)) return builtIns.Array.from(value, copyInner);
    // Takes only own enumerable properties, so getters and methods from a prototype are lost.
    // Objects that need them must extend Shared.
    return builtIns.Object.fromEntries(
      builtIns.Array.from(Object.entries(value), ([key, item]) => [key, copyInner(item)]),
    );
  }

  private wrapFunction(implementation: AnyFunction): AnyFunction {
    const engine = this;
    return function callImplementation(this: object, ...values: unknown[]) {
      try {
        // Finds the native object behind a method call. Module functions have no counterpart, so
        // they run with this undefined and can't use it. The engine is only a valid key for calls
        // without an object, and it is never in the map.
        const nativeObject = engine.counterparts.get(this ?? engine);
        const result = implementation.apply(
          nativeObject,
          values.map((value) => engine.fromScript(value)),
        );
        return result instanceof Promise ? engine.resolveLater(result) : engine.toScript(result);
      } catch (error) {
        // The script gets an error of its own context, so that its instanceof Error checks work.
        throw engine.toScript(error);
      }
    };
  }

  /** Returns the result of a native function. If the app has ended, the promise never resolves. */
  private async resolveLater(result: Promise<unknown>): Promise<unknown> {
    // Waiting with allSettled handles a rejection at once, even if the app ends before the result
    // is delivered.
    const [outcome] = await Promise.allSettled([result]);
    // Delivers the result in a later turn of the event loop. The alive check comes afterwards
    // because the app can end during this wait.
    await nextTurn();
    if (!this.alive) return new Promise(() => {});
    if (outcome.status === 'rejected') throw this.toScript(outcome.reason);
    return this.toScript(outcome.value);
  }

  private scriptClassOf(nativeClass: AnyClass): AnyClass {
    const existingClass = this.classes.get(nativeClass);
    if (existingClass) return existingClass;
    const engine = this;
    const scriptClass = class extends (this.global.expo.SharedObject as AnyClass) {
      constructor(...values: unknown[]) {
        super();
        // There are two ways in. createScriptObject passes an existing native object, which is
        // linked as it is. The script passes ordinary arguments, and a native object is created
        // from them: for new NativeRequest(response), fromScript first turns the script's response
        // into its native counterpart.
        const [first] = values;
        engine.linkObjects(
          first instanceof nativeClass
            ? first
            : new nativeClass(...values.map((item) => engine.fromScript(item))),
          this,
        );
      }
    };
    this.classes.set(nativeClass, scriptClass);
    // The first pair carries over methods and getters of instances, and the second static methods
    // such as EncryptionKey.import. Fields that a native constructor sets aren't visible to the
    // script.
    for (const [from, to] of [
      [nativeClass.prototype, scriptClass.prototype],
      [nativeClass, scriptClass],
    ]) {
      for (const [key, { get, value }] of Object.entries(Object.getOwnPropertyDescriptors(from))) {
        // Skips the constructor, which would replace the one above, and values that aren't
        // functions, such as the name and length of a class.
        if (key === 'constructor' || typeof (get ?? value) !== 'function') continue;
        const wrappedFunction = this.wrapFunction(get ?? value);
        Object.defineProperty(to, key, get ? { get: wrappedFunction } : { value: wrappedFunction });
      }
    }
    return scriptClass;
  }

  private createScriptObject(value: Shared): object {
    // Uses the object's actual class, so a native method can return a new Shared object without
    // registering its class first.
    return new (this.scriptClassOf(value.constructor as AnyClass))(value);
  }

  private linkObjects(nativeObject: object, scriptObject: object): void {
    this.counterparts.set(nativeObject, scriptObject);
    this.counterparts.set(scriptObject, nativeObject);
    // Native code sends events through the script object's own emit, because the listeners are
    // registered there.
    const { emit } = scriptObject as Shared;
    (nativeObject as Shared).emit = (event, ...values) =>
      this.call(() => emit.call(scriptObject, event, ...values.map((value) => this.toScript(value))));
  }

  private createTimers() {
    const createTask = (callback: AnyFunction, values: unknown[]) => () =>
      this.call(() => callback(...values));
    // Follows the phone's clock: moving it ahead by 60,000 ms makes this value jump by 60,000. The
    // delays of timers still pass in real time.
    const now = () => performance.now() + this.clockAheadMs();
    return {
      setTimeout: (callback: AnyFunction, delay = 0, ...values: unknown[]) =>
        setTimeout(createTask(callback, values), delay),
      setInterval: (callback: AnyFunction, delay: number, ...values: unknown[]) =>
        setInterval(createTask(callback, values), delay),
      setImmediate: (callback: AnyFunction, ...values: unknown[]) =>
        setImmediate(createTask(callback, values)),
      clearTimeout: (timer: NodeJS.Timeout) => clearTimeout(timer),
      clearInterval: (timer: NodeJS.Timeout) => clearInterval(timer),
      clearImmediate: (timer: NodeJS.Immediate) => clearImmediate(timer),
      // Calls back after 16 ms, about 60 times a second if repeated, with the same clock as
      // performance.now.
      requestAnimationFrame: (callback: AnyFunction) =>
        setTimeout(() => this.call(() => callback(now())), 16),
      cancelAnimationFrame: (timer: NodeJS.Timeout) => clearTimeout(timer),
      performance: { now, mark() {}, measure() {} },
    };
  }
}

/** Defines the global objects that React Native and Expo provide on a phone. */
const setupScript = `{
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
