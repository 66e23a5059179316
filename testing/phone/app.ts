import type { Script } from 'node:vm';
import { deviceModules } from './device';
import { Engine } from './engine';
import { networkModules } from './network';
import type { offeredModules } from './offered';
import type { Phone } from './phone';
import { Screen } from './screen';
import { storageModules } from './storage';

/** The JavaScript bundle of the Android app, with the names of its native modules and their functions. */
export interface AndroidBundle extends ReturnType<typeof offeredModules> {
  script: Script;
}

const window = { width: 412, height: 892, scale: 2.625, fontScale: 1 };
const constants = {
  reactNativeVersion: { major: 0, minor: 0, patch: 0 },
  isTesting: false,
  Dimensions: { window, screen: window, windowPhysicalPixels: window, screenPhysicalPixels: window },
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
  /** Called when the process ends, to close databases and connections. */
  readonly cleanups = new Set<() => void>();
  private readonly callableModules = new Map<string, () => Record<string, (...values: unknown[]) => void>>();

  constructor(
    phone: Phone,
    /** The URL that opened the app, or null. */
    readonly link: string | null,
  ) {
    this.engine = new Engine(
      () => phone.clockAheadMs,
      (error) => phone.crash(error),
    );
    this.screen = new Screen(this.engine, (isOpen) =>
      this.emit(isOpen ? 'keyboardDidShow' : 'keyboardDidHide', {
        endCoordinates: { height: isOpen ? 300 : 0, screenX: 0, screenY: isOpen ? 592 : 892, width: 412 },
      }),
    );
    const { engine } = this;
    const { global } = engine;

    const network = networkModules(phone, this);
    const device = deviceModules(phone, this);
    const implementations: Record<string, object> = {
      ...storageModules(phone, this),
      ...network,
      ...device,
      NativeDOMCxx: this.screen.createDomModule(),
    };
    const { expo } = global;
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
      const getConstants = () => ({ ...constants, Version: phone.apiLevel });
      reactModules[name] = Object.assign(module, { getConstants });
    }
    global.__turboModuleProxy = (name: string) => reactModules[name];
    global.nativeModuleProxy = reactModules;
    global.RN$Bridgeless = true;
    global.RN$registerCallableModule = (name: string, module: () => never) =>
      this.callableModules.set(name, module);

    engine.run(phone.build.script);
    global.ErrorUtils.setGlobalHandler((error: unknown, isFatal: boolean) => isFatal && phone.crash(error));
    this.run('AppRegistry', 'runApplication', 'main', { rootTag: 1, initialProps: {}, fabric: true }, 0);
  }

  /** Sends an event of the system to the app. */
  emit(event: string, data?: object): void {
    this.run('RCTDeviceEventEmitter', 'emit', event, data);
  }

  end(): void {
    this.engine.alive = false;
    for (const cleanUp of this.cleanups) cleanUp();
  }

  private run(module: string, name: string, ...values: unknown[]): void {
    this.engine.call(() =>
      this.callableModules.get(module)!()[name]!(...values.map((value) => this.engine.toScript(value))),
    );
  }
}
