import { anOwnerStorage } from '@/testing/ownerStorage';
import { createLearningDraftStore } from './draftStore';

const aDraft = (...answers: (number | null)[]) => ({
  lessonId: 'tandry.vi.financial.v1.13',
  version: 1,
  answers,
});

test('keeps one draft, and drops it only as long as it has not gone on', async () => {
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
  ['an answer that the question lacks', aDraft(3, null, null), 'Invalid learning answers'],
  ['half an answer', aDraft(1.5, null, null), 'Invalid learning answers'],
  ['a question too few', aDraft(0, 1), 'Invalid learning answers'],
  ['nothing', undefined as never, 'Invalid learning draft'],
])('%s is not saved', async (_, draft, complaint) => {
  const drafts = createLearningDraftStore(anOwnerStorage().storage);
  await drafts.save('lan', aDraft(1, null, null));
  await expect(drafts.save('lan', draft)).rejects.toThrow(complaint);
  expect(await drafts.load('lan')).toEqual(aDraft(1, null, null));
});

test('a draft of a later version of the app is left alone', async () => {
  const later = { schemaVersion: 2, draft: null };
  const { storage, stored } = anOwnerStorage({ lan: later });
  const drafts = createLearningDraftStore(storage);
  await expect(drafts.load('lan')).rejects.toThrow('Unsupported learning draft');
  await expect(drafts.clear('lan')).rejects.toThrow('Unsupported learning draft');
  expect(await stored('lan')).toEqual(later);
});
