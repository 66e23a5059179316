/*
 * Turns the replies and status events of the Play Store into the app's update state. `check`
 * chooses between finishing a downloaded update, resuming one in progress and starting a new one,
 * while the subscription made in `start` reports progress at the same time. Code that continues
 * after an `await` must therefore expect that the state has changed. A mark in the secret storage
 * remembers an immediate update across a restart, because the store's reply only says that some
 * update is in progress.
 */
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';
import { choosePlayMode, isRequired, type StoreUpdateInfo } from './updateRules';
import { createDownloadingState, type UpdateControls, type UpdateMethod } from './updateState';

export interface StoreInstallStatus {
  status: 'pending' | 'downloading' | 'downloaded' | 'failed' | 'canceled';
  bytes: number;
  total: number;
}

/** An "immediate" update covers the app until it is installed. A "flexible" update is downloaded in the background. */
type PlayUpdateMode = 'immediate' | 'flexible';

export interface PlayStoreClient {
  check(): Promise<StoreUpdateInfo | null>;
  /** Returns false if the Play Store didn't start the update. */
  start(mode: PlayUpdateMode): Promise<boolean>;
  /** Installs the downloaded update and restarts the app. */
  complete(): Promise<void>;
  subscribe(listener: (status: StoreInstallStatus) => void): () => void;
}

const IMMEDIATE_UPDATE_STORAGE_KEY = 'tandry_update_immediate_v1';
const saveImmediateUpdateMark = () => void setSecret(IMMEDIATE_UPDATE_STORAGE_KEY, '1').catch(() => {});
const deleteImmediateUpdateMark = () => void deleteSecret(IMMEDIATE_UPDATE_STORAGE_KEY).catch(() => {});
const hasImmediateUpdateMark = async () =>
  (await getSecret(IMMEDIATE_UPDATE_STORAGE_KEY).catch(() => null)) === '1';

/** Updates the app through the Play Store. */
export function createPlayStoreUpdates(controls: UpdateControls, play: PlayStoreClient): UpdateMethod {
  // Kept from the last check, so that `startRequired` knows which modes the store allows.
  let latestUpdateInfo: StoreUpdateInfo | null = null;

  /** Shows that no update is running. A required update remains visible. */
  const showIdleState = (idleState: 'none' | 'available' | 'failed') =>
    controls.setState({ kind: controls.isRequired() ? 'required' : idleState });
  // An error counts as "not started", so callers handle only true and false.
  const startUpdate = (mode: PlayUpdateMode) => play.start(mode).catch(() => false);
  const installIfAllowed = () => {
    // If this fails, the state stays 'downloaded', and the user can still install the update by
    // hand.
    if (controls.canInstallNow()) play.complete().catch(() => {});
  };

  async function startImmediateUpdate(): Promise<void> {
    controls.setRequired(true);
    controls.setState({ kind: 'required' });
    // Saved before the start, because the app may be closed while the update runs. The next start
    // then checks at once and resumes it.
    saveImmediateUpdateMark();
    if (await startUpdate('immediate')) return;
    deleteImmediateUpdateMark();
    // Set again because a status event may have changed the state during the wait.
    controls.setState({ kind: 'required' });
  }

  async function check(): Promise<void> {
    const minSupported = await controls.minSupported();
    const updateInfo = await play.check();
    latestUpdateInfo = updateInfo;
    if (!updateInfo) {
      deleteImmediateUpdateMark();
      controls.setState({ kind: 'none' });
      return;
    }
    const installedCode = controls.installed.versionCode;
    // An update is required only if the store has something to install. If nothing is available or
    // downloaded, the result is false whatever the minimum version is, so the user isn't blocked
    // without a way out.
    controls.setRequired(
      isRequired({ minSupported, installedCode }) && (updateInfo.available || updateInfo.downloaded),
    );

    if (updateInfo.downloaded) {
      deleteImmediateUpdateMark();
      controls.setState({ kind: 'downloaded' });
      installIfAllowed();
    } else if (updateInfo.inProgress) {
      // The user has closed the app during an update, so the update must continue now.
      if (await hasImmediateUpdateMark()) await startImmediateUpdate();
      else controls.setState(createDownloadingState(0));
    } else {
      // No update is in progress, so a mark that still exists is out of date.
      deleteImmediateUpdateMark();
      const updateMode = choosePlayMode({ info: updateInfo, installedCode, minSupported });
      if (updateMode === 'none') showIdleState('none');
      else if (updateMode === 'immediate') await startImmediateUpdate();
      else {
        showIdleState('available');
        // By the time the start is confirmed, the listener may already have reported progress or a
        // finished download. Progress 0 is set only if the state is still the one shown before the
        // start.
        if (!(await startUpdate('flexible'))) showIdleState('none');
        else if (['available', 'required'].includes(controls.state().kind))
          controls.setState(createDownloadingState(0));
      }
    }
  }

  async function startRequired(): Promise<void> {
    if (controls.state().kind === 'downloaded') {
      await play.complete().catch(() => controls.setState({ kind: 'required' }));
      return;
    }
    // Without information from a check, this is null and the immediate mode is tried.
    const isOnlyFlexibleUpdateAllowed =
      latestUpdateInfo && !latestUpdateInfo.immediateAllowed && latestUpdateInfo.flexibleAllowed;
    // Only an immediate update is resumed through the mark, so a flexible one must not set it.
    if (!isOnlyFlexibleUpdateAllowed) saveImmediateUpdateMark();
    if (!(await startUpdate(isOnlyFlexibleUpdateAllowed ? 'flexible' : 'immediate'))) {
      deleteImmediateUpdateMark();
      controls.setState({ kind: 'required' });
    } else if (isOnlyFlexibleUpdateAllowed) {
      controls.setState(createDownloadingState(0));
    }
  }

  const installDownloadedUpdate = () =>
    void play.complete().catch(() => controls.setState({ kind: 'failed' }));

  return {
    start: () =>
      play.subscribe(({ status, bytes, total }) => {
        // 'pending' and 'downloading' both reach the last branch. A total of 0 gives progress 0
        // instead of a division by zero; 1 of 3 bytes gives 33.3.
        if (status === 'downloaded') {
          controls.setState({ kind: 'downloaded' });
          installIfAllowed();
        } else if (status === 'failed') showIdleState('failed');
        else if (status === 'canceled') showIdleState('none');
        else controls.setState(createDownloadingState(total > 0 ? (bytes / total) * 100 : 0));
      }),
    mustCheckNow: hasImmediateUpdateMark,
    check,
    // Returns true only if an installation was attempted, and the updater then skips its check.
    onForeground() {
      const canInstall = controls.state().kind === 'downloaded' && controls.canInstallNow();
      if (canInstall) installIfAllowed();
      return canInstall;
    },
    startRequired: () => void startRequired(),
    // Here a refusal by the store leaves the state unchanged, and only an error shows 'failed'.
    download() {
      play.start('flexible').then(
        (started) => {
          if (started) controls.setState(createDownloadingState(0));
        },
        () => controls.setState({ kind: 'failed' }),
      );
    },
    install: installDownloadedUpdate,
    restart: installDownloadedUpdate,
  };
}
