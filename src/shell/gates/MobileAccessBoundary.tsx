import type { ReactNode } from 'react';
import { administrationUrl } from '@/src/config/webSite';
import { FigmaButton } from '@/src/design/FigmaButton';
import { useTranslation } from '@/src/i18n/translator';
import { AppCover } from '@/src/platform/Overlay';
import { openWebPage } from '@/src/platform/webPages';
import { useAuth } from '@/src/session/useAuth';
import { GateScreen } from './GateScreen';
import { HideableContent } from './HideableContent';
import { useAccessCheck } from './useAccessCheck';

/** Opens the app only if the server allows the account to use it. */
export function MobileAccessBoundary({ children }: { children: ReactNode }) {
  const { session } = useAuth();
  const owner = session?.user.id ?? null;
  const { verifiedOwner, isReadingStorage, checking, rejected, unverified, retry, leaveAccount } =
    useAccessCheck();

  const isContentMounted = !rejected && (owner === null || verifiedOwner === owner);
  const isContentVisible = isContentMounted && (owner === null || !(checking || unverified));
  return (
    <>
      {isContentMounted ? <HideableContent hidden={!isContentVisible}>{children}</HideableContent> : null}
      {isContentVisible || isReadingStorage ? null : (
        <AppCover>
          <AccessScreen
            state={rejected ? 'rejected' : unverified ? 'unverified' : 'checking'}
            onRetry={retry}
            onSignOut={leaveAccount}
          />
        </AppCover>
      )}
    </>
  );
}

interface AccessScreenProps {
  state: 'rejected' | 'unverified' | 'checking';
  onRetry: () => void;
  onSignOut: () => void;
}

const titlesByState = {
  rejected: 'Quản trị TanDry trên web',
  unverified: 'Chưa xác minh được quyền truy cập',
  checking: 'Đang xác minh tài khoản',
};
const accessRejectedText =
  'Tài khoản quản trị chỉ dùng trên website. Hãy dùng tài khoản cá nhân khác để đăng nhập ứng dụng.';
const accessUnverifiedText =
  'Kết nối mạng để xác minh tài khoản trước khi mở dữ liệu. Chế độ dùng trên thiết bị vẫn có ở màn bắt đầu.';

function AccessScreen({ state, onRetry, onSignOut }: AccessScreenProps) {
  const { t } = useTranslation('auth');
  return (
    <GateScreen
      art="security"
      title={t(titlesByState[state])}
      body={t(state === 'rejected' ? accessRejectedText : accessUnverifiedText)}
    >
      {state === 'rejected' ? (
        <>
          <FigmaButton fullWidth label={t('Dùng tài khoản khác')} onPress={onSignOut} />
          <FigmaButton
            fullWidth
            variant="text"
            label={t('Mở trang quản trị web')}
            onPress={() => void openWebPage(administrationUrl).catch(() => {})}
          />
        </>
      ) : null}
      {state === 'unverified' ? (
        <>
          <FigmaButton fullWidth label={t('Thử lại')} onPress={onRetry} />
          <FigmaButton fullWidth variant="outline" label={t('Về màn đăng nhập')} onPress={onSignOut} />
        </>
      ) : null}
    </GateScreen>
  );
}
