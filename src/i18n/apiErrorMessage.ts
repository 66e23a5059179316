import { i18n, translator } from './translator';

/** Returns the error message for a list that could not be loaded, or `fallback` if the error is unknown. */
export function apiErrorMessage(error: unknown, fallback: string): string {
  const message = isApiError(error) && getMessageForStatus(error.status);
  return message ? translator('common', i18n.language)(message) : fallback;
}

function getMessageForStatus(status: number): string | undefined {
  if (status === 0) return 'Chưa có kết nối. Dữ liệu đã lưu vẫn có thể sử dụng.';
  if (status === 401) return 'Phiên đăng nhập đã hết hạn. Vui lòng đăng nhập lại.';
  if (status === 403) return 'Bạn không có quyền thực hiện thao tác này.';
  if (status >= 500) return 'Chưa thể hoàn tất lúc này. Vui lòng thử lại sau.';
  return undefined;
}

/** Doesn't use `instanceof`, because this folder must not import the `ApiError` class. */
function isApiError(error: unknown): error is Error & { status: number } {
  return (
    error instanceof Error &&
    error.name === 'ApiError' &&
    'status' in error &&
    typeof error.status === 'number'
  );
}
