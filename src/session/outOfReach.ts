let notice = () => {};

/**
 * Resolves as soon as the sign-in service can't be reached. The backend's client goes on trying for half a minute before
 * it says so.
 */
export const outOfReach = new Promise<void>((resolve) => {
  notice = resolve;
});

export const noticingSilence =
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
