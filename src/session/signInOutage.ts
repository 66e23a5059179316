/**
 * Lets code wait for the next outage of the sign-in service. A thrown error or a status of 500 or
 * above resolves the waiting promises once; the caller still gets the reply or error.
 */
const outageListeners = new Set<() => void>();

/** Waits until a request to the sign-in service fails. */
export const waitForSignInOutage = (): Promise<void> =>
  new Promise((resolve) => {
    outageListeners.add(resolve);
  });

function reportOutage() {
  for (const listener of outageListeners) listener();
  outageListeners.clear();
}

export const fetchReportingOutages =
  (send: typeof fetch): typeof fetch =>
  async (input, init) => {
    try {
      const reply = await send(input, init);
      if (reply.status >= 500) reportOutage();
      return reply;
    } catch (error) {
      reportOutage();
      throw error;
    }
  };
