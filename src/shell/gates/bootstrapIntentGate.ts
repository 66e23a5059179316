import { getLaunchLink } from '@/src/platform/device';

/** A link to a page of the app, as the router reports it. */
interface IncomingLink {
  path: string;
  /** True if the link started the app. */
  initial: boolean;
}

/** Delays links until the app can open them. Then only the newest link is opened. */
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

/** Called by the router for each link. A link that started the app isn't delayed. */
export async function redirectSystemPath(link: IncomingLink): Promise<string> {
  if (!link.initial) return bootstrapIntentGate.redirect(link);
  return latestInitialNativeIntent(link.path, await getLaunchLink().catch(() => null));
}
