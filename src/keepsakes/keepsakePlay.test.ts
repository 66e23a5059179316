import { backendOf } from '@/testing/backendOf';
import { startServer } from '@/testing/server/startServer';

let mockBackend: ReturnType<typeof backendOf>;
jest.mock('@/src/session/supabase', () => ({ supabase: async () => mockBackend }));

const steps = Number(process.env.KEEPSAKE_STEPS ?? 60);
const seed = Number(process.env.KEEPSAKE_SEED ?? Date.now() % 100_000);

test(
  `whatever happens on the way, each keepsake is there once: KEEPSAKE_SEED=${seed} KEEPSAKE_STEPS=${steps}`,
  async () => {
    const server = await startServer();
    Object.assign(process.env, server.appSettings);
    const { playKeepsakes } = await import('@/testing/keepsakePlay');
    const account = server.addAccount();
    mockBackend = backendOf(server, account);
    await playKeepsakes(server, account, seed, steps).finally(server.stop);
  },
  60_000 + steps * 500,
);
