import { getLaunchLink } from '@/src/platform/device';

/** A link into the app, as the router hands it over. */
interface SystemPath {
  path: string;
  /** It launched the app. */
  initial: boolean;
}

/**
 * Keeps back the links that arrive before the session can serve them. The newest waits until the gate opens;
 * an older one is answered with an empty path, which leaves the router where it is.
 */
export function createBootstrapIntentGate() {
  let open = false;
  let held: { path: string; answer(path: string): void } | null = null;
  return {
    redirect({ path, initial }: SystemPath): string | Promise<string> {
      if (initial || open) return path;
      held?.answer('');
      return new Promise((answer) => {
        held = { path, answer };
      });
    },
    ready(): void {
      open = true;
      held?.answer(held.path);
      held = null;
    },
    notReady(): void {
      open = false;
    },
  };
}

export const bootstrapIntentGate = createBootstrapIntentGate();

export const latestInitialNativeIntent = (path: string, launchUrl: string | null): string =>
  launchUrl || path;

/** The router asks this for every link. The one that launched the app never waits. */
export async function redirectSystemPath(link: SystemPath): Promise<string> {
  if (!link.initial) return bootstrapIntentGate.redirect(link);
  return latestInitialNativeIntent(link.path, await getLaunchLink().catch(() => null));
}
