import { anOwnerStorage } from '@/testing/ownerStorage';
import { createLearningDraftStore } from './draftStore';

const aDraft = (...answers: (number | null)[]) => ({
  lessonId: 'tandry.vi.financial.v1.13',
  version: 1,
  answers,
});

test('never deletes the newest answers of a lesson', async () => {
  const { storage, stored } = anOwnerStorage();
  const drafts = createLearningDraftStore(storage);
  expect(await drafts.load('lan')).toBeNull();
  await drafts.clearIfUnchanged('lan', aDraft(null, null, null));
  expect(await stored('lan')).toBeUndefined();

  void drafts.save('lan', aDraft(0, null, null));
  void drafts.save('lan', aDraft(0, 2, null));
  await drafts.clearIfUnchanged('lan', aDraft(0, null, null));
  expect(await drafts.load('lan')).toEqual(aDraft(0, 2, null));
  await drafts.clearIfUnchanged('lan', aDraft(0, 2, null));
  expect(await drafts.load('lan')).toBeNull();
});

test.each([
  ["an answer that doesn't exist", aDraft(3, null, null), 'Invalid learning answers'],
  ['a fractional answer', aDraft(1.5, null, null), 'Invalid learning answers'],
  ['too few answers', aDraft(0, 1), 'Invalid learning answers'],
  ['an undefined draft', undefined as never, 'Invalid learning draft'],
])("doesn't save invalid lesson answers: %s", async (_, draft, errorMessage) => {
  const drafts = createLearningDraftStore(anOwnerStorage().storage);
  await drafts.save('lan', aDraft(1, null, null));
  await expect(drafts.save('lan', draft)).rejects.toThrow(errorMessage);
  expect(await drafts.load('lan')).toEqual(aDraft(1, null, null));
});

test('keeps lesson answers from a newer app version', async () => {
  const newerDocument = { schemaVersion: 2, draft: null };
  const { storage, stored } = anOwnerStorage({ lan: newerDocument });
  const drafts = createLearningDraftStore(storage);
  await expect(drafts.load('lan')).rejects.toThrow('Unsupported learning draft');
  await expect(drafts.clear('lan')).rejects.toThrow('Unsupported learning draft');
  expect(await stored('lan')).toEqual(newerDocument);
});
