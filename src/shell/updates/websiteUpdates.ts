import { androidAppUpdates } from './androidAppUpdates';
import type { AppRelease } from './release';
import { canAutoDownload, isRequired } from './updateRules';
import { downloadingAt, type UpdateDesk, type UpdateRoad } from './updateState';

/** Packages from TanDry's web site, installed by the app itself. */
export function siteRoad(desk: UpdateDesk, checkAgain: () => void): UpdateRoad {
  let release: AppRelease | null = null;
  /** A checked package of that release. */
  let uri: string | null = null;
  let installing = false;

  async function install(): Promise<void> {
    if (!uri || !release || installing) return;
    if (!androidAppUpdates.canInstall()) {
      desk.show({ kind: 'needs-user-action', action: 'openSettings' });
      return;
    }
    installing = true;
    try {
      const outcome = await androidAppUpdates.install(uri, release);
      desk.show(
        outcome === 'started' ? { kind: 'downloaded' } : { kind: 'needs-user-action', action: 'install' },
      );
    } catch {
      desk.show({ kind: 'failed' });
    } finally {
      installing = false;
    }
  }

  async function download(): Promise<void> {
    if (!release || desk.state().kind === 'downloading') return;
    desk.show(downloadingAt(0));
    try {
      const neverAborted = new AbortController().signal;
      const showProgress = (percent: number) => desk.show(downloadingAt(percent));
      uri = await androidAppUpdates.download(release, neverAborted, showProgress);
    } catch {
      desk.show({ kind: 'failed' });
      return;
    }
    if (desk.canApply()) await install();
    else desk.show({ kind: 'downloaded' });
  }

  return {
    enter: () => () => {},
    mustCheck: async () => false,

    async check() {
      const found = await androidAppUpdates.check();
      if (found.kind !== 'available') {
        desk.require(false);
        desk.show({ kind: 'none' });
        return;
      }
      const required = isRequired({
        releaseRequired: found.release.required,
        minSupported: await desk.minSupported(),
        installedCode: desk.installed.versionCode,
      });
      if (found.release.sha256 !== release?.sha256) uri = null;
      release = found.release;
      desk.require(required);
      desk.show({ kind: required ? 'required' : 'available' });
      if (canAutoDownload({ required, conditions: androidAppUpdates.deviceConditions() })) await download();
    },

    resume() {
      const state = desk.state();
      const waited = state.kind === 'needs-user-action' && state.action === 'openSettings';
      const mayInstall =
        state.kind === 'downloaded' ? desk.canApply() : waited && androidAppUpdates.canInstall();
      if (mayInstall) void install();
      return mayInstall;
    },

    startRequired() {
      if (uri && desk.state().kind !== 'failed') void install();
      else if (release) void download();
      else checkAgain();
    },
    download: () => void download(),
    install: () => void install(),
    restart() {},
  };
}
