import { memoizeAsync } from '@/src/platform/memoizeAsync';
import { LazyRoom } from '@/src/shell/LazyScreen';

const learning = memoizeAsync(async () => (await import('@/src/learning/learningBundle')).LearningPreview);

export default function LearningPreviewRoute() {
  return <LazyRoom load={learning} />;
}
