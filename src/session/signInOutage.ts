const listeners = new Set<() => void>();

/** Waits until a request to the sign-in service fails. */
export const waitForSignInOutage = (): Promise<void> =>
  new Promise((resolve) => {
    listeners.add(resolve);
  });

function reportOutage() {
  for (const listener of listeners) listener();
  listeners.clear();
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
