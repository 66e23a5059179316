import { getLaunchLink } from '@/src/platform/device';

/** A link that opens a page of the app. */
interface IncomingLink {
  path: string;
  /** True if the app was started by this link. */
  initial: boolean;
}

/** Keeps links until the app is ready, and then opens only the newest one. */
export function createBootstrapIntentGate() {
  let isAppReady = false;
  let pendingLink: { path: string; resolve(path: string): void } | null = null;
  return {
    redirect({ path, initial }: IncomingLink): string | Promise<string> {
      if (initial || isAppReady) return path;
      pendingLink?.resolve('');
      return new Promise((resolve) => {
        pendingLink = { path, resolve };
      });
    },
    ready(): void {
      isAppReady = true;
      pendingLink?.resolve(pendingLink.path);
      pendingLink = null;
    },
    notReady(): void {
      isAppReady = false;
    },
  };
}

export const bootstrapIntentGate = createBootstrapIntentGate();

export const latestInitialNativeIntent = (path: string, launchUrl: string | null): string =>
  launchUrl || path;

/** Called for each link that opens the app. */
export async function redirectSystemPath(link: IncomingLink): Promise<string> {
  if (!link.initial) return bootstrapIntentGate.redirect(link);
  return latestInitialNativeIntent(link.path, await getLaunchLink().catch(() => null));
}
