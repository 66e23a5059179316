// Everything that needs the lessons is exported here, so that Metro puts it into one bundle. With two bundles, the
// modules that they share would be loaded at startup.
export { syncLearning } from './cloud/syncLearning';
export { LearningPreview } from './hub/LearningPreview';
