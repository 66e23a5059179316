import { memoizeAsync } from '@/src/platform/memoizeAsync';
import { LazyScreen } from '@/src/shell/LazyScreen';

const load = memoizeAsync(async () => (await import('@/src/learning/learningBundle')).LearningPreview);

export default function LearningPreviewRoute() {
  return <LazyScreen loadScreen={load} />;
}
