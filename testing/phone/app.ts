import type { Script } from 'node:vm';
import { deviceModules } from './device';
import { Engine } from './engine';
import { networkModules } from './network';
import type { offeredModules } from './offered';
import type { Phone } from './phone';
import { Screen } from './screen';
import { storageModules } from './storage';

/** The bundle that goes onto phones, and what its native side offers. */
export interface Build extends ReturnType<typeof offeredModules> {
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

/** One life of the app on a phone, from its start until somebody or something ends it. */
export class App {
  readonly engine: Engine;
  readonly screen: Screen;
  /** What has to be let go when the process ends. */
  readonly ends = new Set<() => void>();
  private readonly callable = new Map<string, () => Record<string, (...values: unknown[]) => void>>();

  constructor(
    phone: Phone,
    /** What opened the app. */
    readonly link: string | null,
  ) {
    this.engine = new Engine(
      () => phone.ahead,
      (error) => phone.crash(error),
    );
    this.screen = new Screen(this.engine, (open) =>
      this.emit(open ? 'keyboardDidShow' : 'keyboardDidHide', {
        endCoordinates: { height: open ? 300 : 0, screenX: 0, screenY: open ? 592 : 892, width: 412 },
      }),
    );
    const { engine } = this;
    const { global } = engine;

    const network = networkModules(phone, this);
    const device = deviceModules(phone, this);
    const does: Record<string, object> = {
      ...storageModules(phone, this),
      ...network,
      ...device,
      NativeDOMCxx: this.screen.places(),
    };
    const { expo } = global;
    for (const [name, names] of phone.build.expoModules) {
      expo.modules[name] = engine.nativeModule(name, names, does[name]);
    }
    expo.getViewConfig = () => ({
      validAttributes: {},
      directEventTypes: { topCameraReady: { registrationName: 'onCameraReady' } },
    });
    const reactModules: Record<string, unknown> = {};
    for (const [name, names] of phone.build.reactModules) {
      const module = engine.nativeModule(name, names, does[name]);
      const getConstants = () => ({ ...constants, Version: phone.apiLevel });
      reactModules[name] = Object.assign(module, { getConstants });
    }
    global.__turboModuleProxy = (name: string) => reactModules[name];
    global.nativeModuleProxy = reactModules;
    global.RN$Bridgeless = true;
    global.RN$registerCallableModule = (name: string, module: () => never) => this.callable.set(name, module);

    engine.run(phone.build.script);
    global.ErrorUtils.setGlobalHandler((error: unknown, fatal: boolean) => fatal && phone.crash(error));
    this.run('AppRegistry', 'runApplication', 'main', { rootTag: 1, initialProps: {}, fabric: true }, 0);
  }

  /** What the phone tells all of the app. */
  emit(event: string, facts?: object): void {
    this.run('RCTDeviceEventEmitter', 'emit', event, facts);
  }

  end(): void {
    this.engine.alive = false;
    for (const end of this.ends) end();
  }

  private run(module: string, name: string, ...values: unknown[]): void {
    this.engine.call(() =>
      this.callable.get(module)!()[name]!(...values.map((one) => this.engine.toScript(one))),
    );
  }
}
