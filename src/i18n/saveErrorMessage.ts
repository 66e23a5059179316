import { EditRejectedError } from '@/src/ledger/editRejectedError';
import { isDiskFull } from '@/src/platform/diskFull';
import { i18n, translator } from './translator';

const fullDisk = 'Máy đã hết dung lượng nên chưa lưu được. Hãy xóa bớt ảnh hoặc ứng dụng rồi thử lại.';

/** What a person reads when something was not saved. The fallback speaks of what it was; a refusal has its own words. */
export function saveErrorMessage(error: unknown, fallback: string): string {
  if (error instanceof EditRejectedError) return error.message;
  return isDiskFull(error) ? translator('common', i18n.language)(fullDisk) : fallback;
}
