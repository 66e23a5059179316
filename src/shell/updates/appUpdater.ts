/*
 * Decides when to look for an update, and holds the state that the interface shows. The work
 * itself is done by one of two update methods, for the Play Store or the website, which is chosen
 * once and reports back through `updateControls`. `start` runs a first check, and each return to
 * the foreground either lets the method install a downloaded update or leads to another check. The
 * times at which the user left and came back decide whether an update may be applied now.
 */
import { readPublicConfig } from '@/src/config/publicConfig';
import type { InstalledAppInfo } from '@/src/platform/appInstaller';
import { onForegroundChange } from '@/src/platform/device';
import { getSecret, setSecret } from '@/src/platform/secrets';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { androidAppUpdates } from './androidAppUpdates';
import { createPlayStoreUpdates } from './playStoreUpdates';
import { fetchReleasePolicy } from './releasePolicy';
import { canApplyNow, opensApplyWindow, shouldCheck } from './updateRules';
import type { AppUpdateState, UpdateControls } from './updateState';
import { createWebsiteUpdates } from './websiteUpdates';

const LAST_CHECK_STORAGE_KEY = 'tandry_update_last_checked_v1';

/** Checks for updates, and installs them without interrupting the user. */
export function createAppUpdater(installed: InstalledAppInfo) {
  // The client is null for every installation from outside the Play Store, and also when no Play
  // client is present. Both cases use the website method.
  const playStoreClient = installed.playStore ? androidAppUpdates.play : null;
  const { snapshot, subscribe, publish } = createSnapshotStore({
    state: { kind: 'none' } as AppUpdateState,
    required: false,
  });
  let isChecking = false;
  let installWindowOpenedAt: number | null = null;
  let leftAppAt: number | null = null;

  const updateControls: UpdateControls = {
    installed,
    state: () => snapshot().state,
    // The current snapshot is copied first, so a change of `state` keeps `required`, and the other
    // way round.
    setState: (state) => publish({ ...snapshot(), state }),
    isRequired: () => snapshot().required,
    setRequired: (required) => publish({ ...snapshot(), required }),
    canInstallNow: () =>
      canApplyNow({ required: snapshot().required, windowOpenedAt: installWindowOpenedAt, now: Date.now() }),
    async minSupported() {
      const apiUrl = readPublicConfig()?.apiUrl;
      if (!apiUrl) return null;
      const releasePolicy = await fetchReleasePolicy(
        apiUrl,
        playStoreClient ? 'play' : 'apk',
        installed.versionCode,
      );
      // Null covers both a policy without a minimum and a policy that couldn't be loaded, so a
      // server failure never makes an update required by itself.
      return releasePolicy?.minSupportedVersionCode ?? null;
    },
  };
  const retry = () => void checkForUpdate({ force: true });
  const updateMethod = playStoreClient
    ? createPlayStoreUpdates(updateControls, playStoreClient)
    : createWebsiteUpdates(updateControls, retry);

  async function checkForUpdate({ force = false } = {}): Promise<void> {
    const { state, required } = snapshot();
    const isWaitingForPermission = state.kind === 'needs-user-action' && state.action === 'openSettings';
    // These cases stop even a forced check. Otherwise a second check could overlap the first, or
    // replace the state during a download or while the user is asked to grant the permission.
    if (isChecking || state.kind === 'downloading' || isWaitingForPermission) return;
    isChecking = true;
    try {
      const now = Date.now();
      // The stored mark is read only if nothing else already forces the check.
      const isForced = force || required || state.kind === 'available' || (await updateMethod.mustCheckNow());
      if (!shouldCheck(await readLastCheckTime(), now, { force: isForced })) return;
      // The time is saved before the check, so that a failed check isn't repeated immediately.
      await setSecret(LAST_CHECK_STORAGE_KEY, String(now)).catch(() => {});
      await updateMethod.check();
    } catch {
      // The state is read again, because the check may have changed it. A failure is shown only if
      // an update was already visible; with 'none', for example, it stays silent.
      if (['available', 'downloading'].includes(updateControls.state().kind))
        updateControls.setState({ kind: 'failed' });
    } finally {
      isChecking = false;
    }
  }

  /** Starts checking for updates. Returns a function that stops this. */
  function start(): () => void {
    installWindowOpenedAt = Date.now();
    void checkForUpdate();
    const stopListening = onForegroundChange((foreground) => {
      if (!foreground) {
        // Several background events in a row keep the first time, so the whole absence is
        // measured.
        leftAppAt ??= Date.now();
        return;
      }
      if (opensApplyWindow(leftAppAt, Date.now())) installWindowOpenedAt = Date.now();
      leftAppAt = null;
      // True means that the method has begun an installation, so no check is needed.
      if (!updateMethod.onForeground()) void checkForUpdate();
    });
    // The check above pauses at its first `await` before this line runs, so a new updater is
    // already listening when the update method starts its work.
    const stopUpdateMethod = updateMethod.start();
    return () => {
      stopListening();
      stopUpdateMethod();
    };
  }

  return {
    snapshot,
    subscribe,
    start,
    isPlayChannel: playStoreClient !== null,
    actions: {
      retry,
      startRequired: updateMethod.startRequired,
      download: updateMethod.download,
      install: updateMethod.install,
      restart: updateMethod.restart,
      openSettings: () => void androidAppUpdates.openSettings().catch(() => {}),
      openStore: () => void androidAppUpdates.openStore().catch(() => {}),
    },
  };
}

async function readLastCheckTime(): Promise<number | null> {
  const storedTime = await getSecret(LAST_CHECK_STORAGE_KEY).catch(() => null);
  return storedTime === null ? null : Number(storedTime);
}
