import { createBudgetNoticeDelivery } from './budgetNoticeDelivery';

const food = 'budget:food:2026-03';
const fun = 'budget:fun:2026-03';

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

test('each pocket is told of once a month, and nothing else is', async () => {
  const { deliver, shown, stored } = aDelivery();
  const others = ['bill:food:2026-03', 'budget:food:2026-13', 'budget:fo od:2026-03'];
  await Promise.all([deliver('lan', [food, ...others, food]), deliver('lan', [food])]);
  expect(shown).toEqual([food]);
  expect(stored()).toEqual([food]);
});

test('a notice that could not be written down is not shown again', async () => {
  const { deliver, save, show, shown, stored } = aDelivery();
  save.mockRejectedValueOnce(new Error('disk full'));
  await expect(deliver('lan', [food])).rejects.toThrow('disk full');
  show.mockRejectedValueOnce(new Error('no permission'));
  await expect(deliver('lan', [food, fun])).rejects.toThrow('no permission');
  await deliver('lan', [food, fun]);
  expect(shown).toEqual([food, fun]);
  expect(stored()).toEqual([food, fun]);
});

test('only the last 500 are written down, and all are remembered until the owner is forgotten', async () => {
  const many = Array.from({ length: 501 }, (_, index) => `budget:${index}:2026-03`);
  const { deliver, forgetOwner, shown, stored } = aDelivery();
  await deliver('lan', many);
  await deliver('lan', many);
  expect(shown).toEqual(many);
  expect(stored()).toEqual(many.slice(1));
  forgetOwner('lan');
  await deliver('lan', many);
  expect(shown).toHaveLength(502);
});

test('whoever has left hears of nothing more', async () => {
  const { deliver, show, stored } = aDelivery();
  await deliver('lan', [food, fun], () => show.mock.calls.length === 0);
  expect(stored()).toEqual([food]);
});
