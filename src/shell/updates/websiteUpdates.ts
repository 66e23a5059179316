import { androidAppUpdates } from './androidAppUpdates';
import type { AppRelease } from './release';
import { canAutoDownload, isRequired } from './updateRules';
import { createDownloadingState, type UpdateControls, type UpdateMethod } from './updateState';

/** Downloads updates from TanDry's website and installs them. */
export function createWebsiteUpdates(controls: UpdateControls, checkAgain: () => void): UpdateMethod {
  let release: AppRelease | null = null;
  /** The path of the downloaded update, or null. */
  let apkUri: string | null = null;
  let isInstalling = false;

  async function install(): Promise<void> {
    if (!apkUri || !release || isInstalling) return;
    if (!androidAppUpdates.canInstall()) {
      controls.setState({ kind: 'needs-user-action', action: 'openSettings' });
      return;
    }
    isInstalling = true;
    try {
      const result = await androidAppUpdates.install(apkUri, release);
      controls.setState(
        result === 'started' ? { kind: 'downloaded' } : { kind: 'needs-user-action', action: 'install' },
      );
    } catch {
      controls.setState({ kind: 'failed' });
    } finally {
      isInstalling = false;
    }
  }

  async function download(): Promise<void> {
    if (!release || controls.state().kind === 'downloading') return;
    controls.setState(createDownloadingState(0));
    try {
      const neverAbortedSignal = new AbortController().signal;
      const showProgress = (percent: number) => controls.setState(createDownloadingState(percent));
      apkUri = await androidAppUpdates.download(release, neverAbortedSignal, showProgress);
    } catch {
      controls.setState({ kind: 'failed' });
      return;
    }
    if (controls.canInstallNow()) await install();
    else controls.setState({ kind: 'downloaded' });
  }

  return {
    start: () => () => {},
    mustCheckNow: async () => false,

    async check() {
      const checkResult = await androidAppUpdates.check();
      if (checkResult.kind !== 'available') {
        controls.setRequired(false);
        controls.setState({ kind: 'none' });
        return;
      }
      const required = isRequired({
        releaseRequired: checkResult.release.required,
        minSupported: await controls.minSupported(),
        installedCode: controls.installed.versionCode,
      });
      if (checkResult.release.sha256 !== release?.sha256) apkUri = null;
      release = checkResult.release;
      controls.setRequired(required);
      controls.setState({ kind: required ? 'required' : 'available' });
      if (canAutoDownload({ required, conditions: androidAppUpdates.deviceConditions() })) await download();
    },

    onForeground() {
      const state = controls.state();
      const isWaitingForPermission = state.kind === 'needs-user-action' && state.action === 'openSettings';
      const canInstallNow =
        state.kind === 'downloaded'
          ? controls.canInstallNow()
          : isWaitingForPermission && androidAppUpdates.canInstall();
      if (canInstallNow) void install();
      return canInstallNow;
    },

    startRequired() {
      if (apkUri && controls.state().kind !== 'failed') void install();
      else if (release) void download();
      else checkAgain();
    },
    download: () => void download(),
    install: () => void install(),
    restart() {},
  };
}
