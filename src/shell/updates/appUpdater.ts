import { readPublicConfig } from '@/src/config/publicConfig';
import type { InstalledAppInfo } from '@/src/platform/appInstaller';
import { onForegroundChange } from '@/src/platform/device';
import { getSecret, setSecret } from '@/src/platform/secrets';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { androidAppUpdates } from './androidAppUpdates';
import { storeRoad } from './playStoreUpdates';
import { fetchReleasePolicy } from './releasePolicy';
import { canApplyNow, opensApplyWindow, shouldCheck } from './updateRules';
import type { AppUpdateState, UpdateDesk } from './updateState';
import { siteRoad } from './websiteUpdates';

const LAST_CHECK = 'tandry_update_last_checked_v1';

/** Looks for a new version, and brings it to the phone when that disturbs nobody. */
export function createAppUpdater(installed: InstalledAppInfo) {
  const play = installed.playStore ? androidAppUpdates.play : null;
  const { snapshot, subscribe, publish } = createSnapshotStore({
    state: { kind: 'none' } as AppUpdateState,
    required: false,
  });
  let checking = false;
  let windowOpenedAt: number | null = null;
  let leftAt: number | null = null;

  const desk: UpdateDesk = {
    installed,
    state: () => snapshot().state,
    show: (state) => publish({ ...snapshot(), state }),
    isRequired: () => snapshot().required,
    require: (required) => publish({ ...snapshot(), required }),
    canApply: () => canApplyNow({ required: snapshot().required, windowOpenedAt, now: Date.now() }),
    async minSupported() {
      const apiUrl = readPublicConfig()?.apiUrl;
      if (!apiUrl) return null;
      const policy = await fetchReleasePolicy(apiUrl, play ? 'play' : 'apk', installed.versionCode);
      return policy?.minSupportedVersionCode ?? null;
    },
  };
  const retry = () => void look({ force: true });
  const road = play ? storeRoad(desk, play) : siteRoad(desk, retry);

  async function look({ force = false } = {}): Promise<void> {
    const { state, required } = snapshot();
    const waitsForPermission = state.kind === 'needs-user-action' && state.action === 'openSettings';
    if (checking || state.kind === 'downloading' || waitsForPermission) return;
    checking = true;
    try {
      const now = Date.now();
      const forced = force || required || state.kind === 'available' || (await road.mustCheck());
      if (!shouldCheck(await lastCheck(), now, { force: forced })) return;
      // Written before the look: one that fails counts too.
      await setSecret(LAST_CHECK, String(now)).catch(() => {});
      await road.check();
    } catch {
      if (['available', 'downloading'].includes(desk.state().kind)) desk.show({ kind: 'failed' });
    } finally {
      checking = false;
    }
  }

  /** Gives the function that ends it. Work that is under way runs to its end. */
  function start(): () => void {
    windowOpenedAt = Date.now();
    void look();
    const stopListening = onForegroundChange((foreground) => {
      if (!foreground) {
        leftAt ??= Date.now();
        return;
      }
      if (opensApplyWindow(leftAt, Date.now())) windowOpenedAt = Date.now();
      leftAt = null;
      if (!road.resume()) void look();
    });
    const leaveRoad = road.enter();
    return () => {
      stopListening();
      leaveRoad();
    };
  }

  return {
    snapshot,
    subscribe,
    start,
    isPlayChannel: play !== null,
    actions: {
      retry,
      startRequired: road.startRequired,
      download: road.download,
      install: road.install,
      restart: road.restart,
      openSettings: () => void androidAppUpdates.openSettings().catch(() => {}),
      openStore: () => void androidAppUpdates.openStore().catch(() => {}),
    },
  };
}

async function lastCheck(): Promise<number | null> {
  const stored = await getSecret(LAST_CHECK).catch(() => null);
  return stored === null ? null : Number(stored);
}
