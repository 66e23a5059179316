import { startServer } from '@/testing/server/startServer';

const steps = Number(process.env.SYNC_STEPS ?? 40);
const seed = Number(process.env.SYNC_SEED ?? Date.now() % 100_000);
const only = process.env.SYNC_ONLY?.split(',').map(Number);

test(
  `whatever happens on the way, each change shows once and arrives once: SYNC_SEED=${seed} SYNC_STEPS=${steps}`,
  async () => {
    const server = await startServer();
    const { playSync } = await import('@/testing/syncPlay');
    await playSync(server, seed, steps, only).finally(server.stop);
  },
  // Enough for a crowded machine: what never comes about ends the play sooner, and says what was going on.
  300_000 + steps * 2000,
);
