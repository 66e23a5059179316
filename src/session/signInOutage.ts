const waiting = new Set<() => void>();

/**
 * Resolves the next time that the sign-in service can't be reached. The backend's client goes on trying for half a minute
 * before it says so.
 */
export const nextSignInOutage = (): Promise<void> =>
  new Promise((resolve) => {
    waiting.add(resolve);
  });

function notice() {
  for (const tell of waiting) tell();
  waiting.clear();
}

export const fetchReportingOutages =
  (send: typeof fetch): typeof fetch =>
  async (input, init) => {
    try {
      const reply = await send(input, init);
      if (reply.status >= 500) notice();
      return reply;
    } catch (error) {
      notice();
      throw error;
    }
  };
