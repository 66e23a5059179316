export { QaOcrCorpus as default } from '@/src/receipts/capture/screens/QaOcrCorpus';
