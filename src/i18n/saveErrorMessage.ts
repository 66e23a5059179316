import { EditRejectedError } from '@/src/ledger/editRejectedError';
import { isDiskFull } from '@/src/platform/diskFull';
import { i18n, translator } from './translator';

const diskFullMessage = 'Máy đã hết dung lượng nên chưa lưu được. Hãy xóa bớt ảnh hoặc ứng dụng rồi thử lại.';

/** Returns the error message for data that could not be saved, or `fallback` if the error is unknown. */
export function getSaveErrorMessage(error: unknown, fallback: string): string {
  if (error instanceof EditRejectedError) return error.message;
  return isDiskFull(error) ? translator('common', i18n.language)(diskFullMessage) : fallback;
}
