/** Waits for something that comes about by itself. */
export async function waitUntil(holds: () => unknown, patienceMs = 5000): Promise<void> {
  const deadline = Date.now() + patienceMs;
  while (!(await holds())) {
    if (Date.now() > deadline) throw new Error(`Waited in vain: ${holds}`);
    await new Promise((resolve) => setTimeout(resolve, 2));
  }
}
