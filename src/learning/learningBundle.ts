// All that needs the lessons comes in one piece. Of two pieces, Metro would load what they share with the app's start.
export { syncLearning } from './cloud/syncLearning';
export { LearningPreview } from './hub/LearningPreview';
