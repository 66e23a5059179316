import { sharedAttempt } from '@/src/platform/memoizeAsync';
import { LazyRoom } from '@/src/shell/LazyRoom';

const learning = sharedAttempt(async () => (await import('@/src/learning/withLessons')).LearningPreview);

export default function LearningPreviewRoute() {
  return <LazyRoom load={learning} />;
}
