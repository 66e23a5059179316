import { getSaveErrorMessage } from './saveErrorMessage';

const fallback = 'Không lưu được giao dịch. Hãy kiểm tra kết nối và thử lại.';

test.each([
  ['→ Caused by: Error code 13: database or disk is full', /^Máy đã hết dung lượng/],
  ['write failed: ENOSPC (No space left on device)', /^Máy đã hết dung lượng/],
  ['Error code 5: database is locked', /^Không lưu được giao dịch/],
])('shows a Vietnamese message for the error "%s"', (message, expectedMessage) => {
  expect(getSaveErrorMessage(new Error(message), fallback)).toMatch(expectedMessage);
});
