import type { ReactNode } from 'react';
import { administrationUrl } from '@/src/config/webSite';
import { FigmaButton } from '@/src/design/FigmaButton';
import { useTranslation } from '@/src/i18n/translator';
import { Cover } from '@/src/platform/Overlay';
import { openWebPage } from '@/src/platform/webPages';
import { useAuth } from '@/src/session/useAuth';
import { GateScreen } from './GateScreen';
import { Veil } from './HideableContent';
import { useAccessCheck } from './useAccessCheck';

/**
 * Opens the app to those accounts that the server lets in. Its yes counts for a day without a connection;
 * an account that belongs on the web is signed out.
 */
export function MobileAccessBoundary({ children }: { children: ReactNode }) {
  const { session } = useAuth();
  const owner = session?.user.id ?? null;
  const { verifiedOwner, seeking, checking, refused, unverified, retry, leave } = useAccessCheck();

  const mounted = !refused && (owner === null || verifiedOwner === owner);
  const visible = mounted && (owner === null || !(checking || unverified));
  return (
    <>
      {mounted ? <Veil drawn={!visible}>{children}</Veil> : null}
      {visible || seeking ? null : (
        <Cover>
          <AccessScreen
            state={refused ? 'refused' : unverified ? 'unverified' : 'checking'}
            onRetry={retry}
            onLeave={leave}
          />
        </Cover>
      )}
    </>
  );
}

interface AccessScreenProps {
  state: 'refused' | 'unverified' | 'checking';
  onRetry: () => void;
  onLeave: () => void;
}

const titles = {
  refused: 'Quản trị TanDry trên web',
  unverified: 'Chưa xác minh được quyền truy cập',
  checking: 'Đang xác minh tài khoản',
};
const whyRefused =
  'Tài khoản quản trị chỉ dùng trên website. Hãy dùng tài khoản cá nhân khác để đăng nhập ứng dụng.';
const whyChecked =
  'Kết nối mạng để xác minh tài khoản trước khi mở dữ liệu. Chế độ dùng trên thiết bị vẫn có ở màn bắt đầu.';

function AccessScreen({ state, onRetry, onLeave }: AccessScreenProps) {
  const { t } = useTranslation('auth');
  return (
    <GateScreen
      art="security"
      title={t(titles[state])}
      body={t(state === 'refused' ? whyRefused : whyChecked)}
    >
      {state === 'refused' ? (
        <>
          <FigmaButton fullWidth label={t('Dùng tài khoản khác')} onPress={onLeave} />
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
          <FigmaButton fullWidth variant="outline" label={t('Về màn đăng nhập')} onPress={onLeave} />
        </>
      ) : null}
    </GateScreen>
  );
}
