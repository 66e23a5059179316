import { i18n, translator } from './translator';

/** What a person reads when a list could not be loaded; the fallback speaks of the list that is missing. */
export function apiErrorMessage(error: unknown, fallback: string): string {
  const sentence = isApiError(error) && sentenceFor(error.status);
  return sentence ? translator('common', i18n.language)(sentence) : fallback;
}

function sentenceFor(status: number): string | undefined {
  if (status === 0) return 'Chưa có kết nối. Dữ liệu đã lưu vẫn có thể sử dụng.';
  if (status === 401) return 'Phiên đăng nhập đã hết hạn. Vui lòng đăng nhập lại.';
  if (status === 403) return 'Bạn không có quyền thực hiện thao tác này.';
  if (status >= 500) return 'Chưa thể hoàn tất lúc này. Vui lòng thử lại sau.';
  return undefined;
}

/** Known by its shape: the client that throws it lives floors above the words. */
function isApiError(error: unknown): error is Error & { status: number } {
  return (
    error instanceof Error &&
    error.name === 'ApiError' &&
    'status' in error &&
    typeof error.status === 'number'
  );
}
