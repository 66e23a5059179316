import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';
import { choosePlayMode, isRequired, type StoreUpdateInfo } from './updateRules';
import { downloadingAt, type UpdateDesk, type UpdateRoad } from './updateState';

export interface StoreInstallStatus {
  status: 'pending' | 'downloading' | 'downloaded' | 'failed' | 'canceled';
  bytes: number;
  total: number;
}

/** The store takes over the screen ("immediate"), or downloads behind the app ("flexible"). */
type Mode = 'immediate' | 'flexible';

export interface StoreChannel {
  check(): Promise<StoreUpdateInfo | null>;
  /** False: the store did not begin. */
  start(mode: Mode): Promise<boolean>;
  /** Installs what was downloaded, and starts the app again. */
  complete(): Promise<void>;
  subscribe(listener: (status: StoreInstallStatus) => void): () => void;
}

const IMMEDIATE_ASKED = 'tandry_update_immediate_v1';
const remember = () => void setSecret(IMMEDIATE_ASKED, '1').catch(() => {});
const forget = () => void deleteSecret(IMMEDIATE_ASKED).catch(() => {});
const isRemembered = async () => (await getSecret(IMMEDIATE_ASKED).catch(() => null)) === '1';

/** The store's own updates. */
export function storeRoad(desk: UpdateDesk, play: StoreChannel): UpdateRoad {
  let latest: StoreUpdateInfo | null = null;

  /** What is shown when nothing is under way. */
  const rest = (otherwise: 'none' | 'available' | 'failed') =>
    desk.show({ kind: desk.isRequired() ? 'required' : otherwise });
  const begin = (mode: Mode) => play.start(mode).catch(() => false);
  const completeIfItDisturbsNobody = () => {
    if (desk.canApply()) play.complete().catch(() => {});
  };

  async function takeOver(): Promise<void> {
    desk.require(true);
    desk.show({ kind: 'required' });
    remember();
    if (await begin('immediate')) return;
    forget();
    desk.show({ kind: 'required' });
  }

  async function check(): Promise<void> {
    const minSupported = await desk.minSupported();
    const info = await play.check();
    latest = info;
    if (!info) {
      forget();
      desk.show({ kind: 'none' });
      return;
    }
    const installedCode = desk.installed.versionCode;
    desk.require(isRequired({ minSupported, installedCode }) && (info.available || info.downloaded));

    if (info.downloaded) {
      forget();
      desk.show({ kind: 'downloaded' });
      completeIfItDisturbsNobody();
    } else if (info.inProgress) {
      // The app was ended while the store had the screen: give it back.
      if (await isRemembered()) await takeOver();
      else desk.show(downloadingAt(0));
    } else {
      forget();
      const mode = choosePlayMode({ info, installedCode, minSupported });
      if (mode === 'none') rest('none');
      else if (mode === 'immediate') await takeOver();
      else {
        rest('available');
        if (!(await begin('flexible'))) rest('none');
        else if (['available', 'required'].includes(desk.state().kind)) desk.show(downloadingAt(0));
      }
    }
  }

  async function startRequired(): Promise<void> {
    if (desk.state().kind === 'downloaded') {
      await play.complete().catch(() => desk.show({ kind: 'required' }));
      return;
    }
    const onlyFlexible = latest && !latest.immediateAllowed && latest.flexibleAllowed;
    if (!onlyFlexible) remember();
    if (!(await begin(onlyFlexible ? 'flexible' : 'immediate'))) {
      forget();
      desk.show({ kind: 'required' });
    } else if (onlyFlexible) {
      desk.show(downloadingAt(0));
    }
  }

  const complete = () => void play.complete().catch(() => desk.show({ kind: 'failed' }));

  return {
    enter: () =>
      play.subscribe(({ status, bytes, total }) => {
        if (status === 'downloaded') {
          desk.show({ kind: 'downloaded' });
          completeIfItDisturbsNobody();
        } else if (status === 'failed') rest('failed');
        else if (status === 'canceled') rest('none');
        else desk.show(downloadingAt(total > 0 ? (bytes / total) * 100 : 0));
      }),
    mustCheck: isRemembered,
    check,
    resume() {
      const ready = desk.state().kind === 'downloaded' && desk.canApply();
      if (ready) completeIfItDisturbsNobody();
      return ready;
    },
    startRequired: () => void startRequired(),
    download() {
      play.start('flexible').then(
        (started) => {
          if (started) desk.show(downloadingAt(0));
        },
        () => desk.show({ kind: 'failed' }),
      );
    },
    install: complete,
    restart: complete,
  };
}
