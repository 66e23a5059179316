// Exports all code that needs the lessons. It is in a separate bundle, so that the app starts faster.
export { syncLearning } from './cloud/syncLearning';
export { LearningPreview } from './hub/LearningPreview';
