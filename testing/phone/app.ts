/*
 * Builds one simulated run of the app in its own JavaScript engine: the constructor creates the
 * native modules, publishes them on the global object, runs the bundle and then starts the root
 * component. The app reaches native code through those globals, and native code reaches the app
 * through the modules that the bundle registers in callableModules. The bundle must therefore have
 * run before an event can be delivered. Errors that escape a callback go to phone.crash.
 */
import type { Script } from 'node:vm';
import { createDeviceModules } from './device';
import { Engine } from './engine';
import { createNetworkModules } from './network';
import type { findOfferedModules } from './offered';
import type { Phone } from './phone';
import { Screen } from './screen';
import { createStorageModules } from './storage';

/** The JavaScript code of the Android app, and the names of the native functions that it can use. */
export interface AndroidBundle extends ReturnType<typeof findOfferedModules> {
  script: Script;
}

const windowSize = { width: 412, height: 892, scale: 2.625, fontScale: 1 };
const platformConstants = {
  reactNativeVersion: { major: 0, minor: 0, patch: 0 },
  isTesting: false,
  Dimensions: {
    window: windowSize,
    screen: windowSize,
    windowPhysicalPixels: windowSize,
    screenPhysicalPixels: windowSize,
  },
  initialAppState: 'active',
  isRTL: false,
  buttonClicked: 'buttonClicked',
  dismissed: 'dismissed',
  buttonPositive: -1,
  buttonNegative: -2,
  buttonNeutral: -3,
};

/** One run of the app, from its start until it is closed or crashes. */
export class App {
  readonly engine: Engine;
  readonly screen: Screen;
  /** Functions that close databases and connections when the app ends. */
  readonly cleanups = new Set<() => void>();
  /**
   * The bundle fills this map while it runs. Each value is a function that returns the module, so
   * run calls it again for each message.
   */
  private readonly callableModules = new Map<string, () => Record<string, (...values: unknown[]) => void>>();

  constructor(
    phone: Phone,
    /** The link that opened the app, or null. */
    readonly link: string | null,
  ) {
    this.engine = new Engine(
      () => phone.clockAheadMs,
      (error) => phone.crash(error),
    );
    // The window is 892 high, so an open keyboard with a height of 300 starts at 892 - 300 = 592.
    // A closed one has no height and starts at the bottom edge, 892.
    this.screen = new Screen(this.engine, (isOpen) =>
      this.emit(isOpen ? 'keyboardDidShow' : 'keyboardDidHide', {
        endCoordinates: { height: isOpen ? 300 : 0, screenX: 0, screenY: isOpen ? 592 : 892, width: 412 },
      }),
    );
    const { engine } = this;
    const { global } = engine;

    const networkImplementations = createNetworkModules(phone, this);
    const deviceImplementations = createDeviceModules(phone, this);
    const implementations: Record<string, object> = {
      ...createStorageModules(phone, this),
      ...networkImplementations,
      ...deviceImplementations,
      NativeDOMCxx: this.screen.createDomModule(),
    };
    const { expo } = global;
    // The build decides which modules exist. A listed name without an implementation still gets a
    // module, whose functions do nothing.
    for (const [name, names] of phone.build.expoModules) {
      expo.modules[name] = engine.nativeModule(name, names, implementations[name]);
    }
    expo.getViewConfig = () => ({
      validAttributes: {},
      directEventTypes: { topCameraReady: { registrationName: 'onCameraReady' } },
    });
    const reactModules: Record<string, unknown> = {};
    for (const [name, names] of phone.build.reactModules) {
      const module = engine.nativeModule(name, names, implementations[name]);
      const getConstants = () => ({ ...platformConstants, Version: phone.apiLevel });
      // Added after nativeModule has checked the names, so getConstants is present on each React
      // module even if the build doesn't list it.
      reactModules[name] = Object.assign(module, { getConstants });
    }
    global.__turboModuleProxy = (name: string) => reactModules[name];
    global.nativeModuleProxy = reactModules;
    global.RN$Bridgeless = true;
    global.RN$registerCallableModule = (name: string, module: () => never) =>
      this.callableModules.set(name, module);

    engine.run(phone.build.script);
    // The bundle sets up ErrorUtils itself, so this has to follow engine.run. Errors that aren't
    // fatal are ignored.
    global.ErrorUtils.setGlobalHandler((error: unknown, isFatal: boolean) => isFatal && phone.crash(error));
    this.run('AppRegistry', 'runApplication', 'main', { rootTag: 1, initialProps: {}, fabric: true }, 0);
  }

  /** Sends a system event to the app, for example that the keyboard has opened. */
  emit(event: string, data?: object): void {
    this.run('RCTDeviceEventEmitter', 'emit', event, data);
  }

  end(): void {
    // Must come before the cleanups, so that events caused by closing, such as websocketClosed, no
    // longer reach the app.
    this.engine.alive = false;
    for (const cleanUp of this.cleanups) cleanUp();
  }

  private run(module: string, name: string, ...values: unknown[]): void {
    // The lookup happens inside the task, so an unregistered module or unknown function is
    // reported as a crash instead of throwing to the caller.
    this.engine.call(() =>
      this.callableModules.get(module)!()[name]!(...values.map((value) => this.engine.toScript(value))),
    );
  }
}
