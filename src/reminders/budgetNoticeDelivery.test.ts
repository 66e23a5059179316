import { createBudgetNoticeDelivery } from './budgetNoticeDelivery';

const foodNoticeId = 'budget:food:2026-03';
const funNoticeId = 'budget:fun:2026-03';

function aDelivery(stored: string[] = []) {
  const shown: string[] = [];
  const services = {
    read: async () => stored,
    save: jest.fn(async (_owner: string, ids: string[]) => {
      stored = ids;
    }),
    show: jest.fn(async (_owner: string, id: string) => {
      shown.push(id);
    }),
  };
  return { ...createBudgetNoticeDelivery(services), ...services, shown, stored: () => stored };
}

test('shows only one notice per month for each budget', async () => {
  const { deliver, shown, stored } = aDelivery();
  const otherIds = ['bill:food:2026-03', 'budget:food:2026-13', 'budget:fo od:2026-03'];
  await Promise.all([
    deliver('lan', [foodNoticeId, ...otherIds, foodNoticeId]),
    deliver('lan', [foodNoticeId]),
  ]);
  expect(shown).toEqual([foodNoticeId]);
  expect(stored()).toEqual([foodNoticeId]);
});

test('shows a budget notice only once, even after a storage error', async () => {
  const { deliver, save, show, shown, stored } = aDelivery();
  save.mockRejectedValueOnce(new Error('disk full'));
  await expect(deliver('lan', [foodNoticeId])).rejects.toThrow('disk full');
  show.mockRejectedValueOnce(new Error('no permission'));
  await expect(deliver('lan', [foodNoticeId, funNoticeId])).rejects.toThrow('no permission');
  await deliver('lan', [foodNoticeId, funNoticeId]);
  expect(shown).toEqual([foodNoticeId, funNoticeId]);
  expect(stored()).toEqual([foodNoticeId, funNoticeId]);
});

test('never repeats an old budget notice', async () => {
  const manyIds = Array.from({ length: 501 }, (_, index) => `budget:${index}:2026-03`);
  const { deliver, forgetOwner, shown, stored } = aDelivery();
  await deliver('lan', manyIds);
  await deliver('lan', manyIds);
  expect(shown).toEqual(manyIds);
  expect(stored()).toEqual(manyIds.slice(1));
  forgetOwner('lan');
  await deliver('lan', manyIds);
  expect(shown).toHaveLength(502);
});

test('stops showing budget notices when another user signs in', async () => {
  const { deliver, show, stored } = aDelivery();
  await deliver('lan', [foodNoticeId, funNoticeId], () => show.mock.calls.length === 0);
  expect(stored()).toEqual([foodNoticeId]);
});
