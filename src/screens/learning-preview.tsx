import { memoizeAsync } from '@/src/platform/memoizeAsync';
import { LazyRoom } from '@/src/shell/LazyRoom';

const learning = memoizeAsync(async () => (await import('@/src/learning/withLessons')).LearningPreview);

export default function LearningPreviewRoute() {
  return <LazyRoom load={learning} />;
}
