import { Redirect, useLocalSearchParams, useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useAppTheme } from '@/src/design/appearance';
import { IconButton } from '@/src/design/IconButton';
import { routes } from '@/src/design/routes';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TandryText } from '@/src/design/TandryText';
import { TopAppBar } from '@/src/design/TopAppBar';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { onBackButton } from '@/src/platform/device';
import { type AuthSession, useAuth } from '@/src/session/useAuth';
import { useReceiptPhoto } from '../library/useReceiptPhoto';
import { ReceiptFormFields } from './ReceiptFormFields';
import { ReceiptPhotoWithViewer } from './ReceiptPhotoWithViewer';
import { ReceiptView } from './ReceiptView';
import { useCloudReceipt } from './useCloudReceipt';
import { useReceiptForm } from './useReceiptForm';

export function ReceiptDetailScreen() {
  const { session } = useAuth();
  const { id, edit } = useLocalSearchParams<{ id: string; edit?: string }>();
  if (!session) return <Redirect href={routes.login} />;
  return <ReceiptDetail key={id} id={id} session={session} startsInEditMode={edit === '1'} />;
}

interface ReceiptDetailProps {
  id: string;
  session: AuthSession;
  /** True if the form for correcting the receipt opens immediately. */
  startsInEditMode: boolean;
}

function ReceiptDetail({ id, session, startsInEditMode }: ReceiptDetailProps) {
  const { colors } = useAppTheme();
  const { t } = useTranslation('common');
  const router = useRouter();
  const { receipt, loadState, updateReceipt } = useCloudReceipt(
    session,
    id,
    (loadedReceipt) => startsInEditMode || !loadedReceipt.transactionId,
  );
  const formControls = useReceiptForm({
    session,
    onSaved: updateReceipt,
    goesBackWhenDone: startsInEditMode,
  });
  const { form, saving, closeForm } = formControls;
  const redirectTransactionId = startsInEditMode ? null : receipt?.transactionId;
  const photo = useReceiptPhoto({
    owner: session.user.id,
    path: redirectTransactionId ? null : receipt?.storagePath,
  });
  const [isMenuOpen, setIsMenuOpen] = useState(false);

  const [hasStartedEdit, setHasStartedEdit] = useState(false);
  if (startsInEditMode && !hasStartedEdit && loadState === 'loaded' && receipt?.lineItems) {
    setHasStartedEdit(true);
    formControls.openForm(receipt);
  }

  const backClosesForm = form !== null && !startsInEditMode;
  useEffect(() => {
    if (!backClosesForm && !saving) return;
    return onBackButton(() => {
      if (!saving) closeForm();
      return true;
    });
  }, [backClosesForm, saving, closeForm]);
  const goBack = () => {
    if (backClosesForm) closeForm();
    else if (router.canGoBack()) router.back();
    else router.replace(routes.transactions);
  };

  if (redirectTransactionId) return <Redirect href={routes.transaction(redirectTransactionId)} />;
  const message =
    formControls.message ?? (loadState === 'failed' && !receipt ? 'Không tải được hóa đơn.' : null);
  const notice = message ? (
    <TandryText
      accessibilityRole="alert"
      accessibilityLiveRegion="polite"
      style={[figmaType.bodyStrong, { color: colors.danger }]}
    >
      {t(message)}
    </TandryText>
  ) : null;
  return (
    <TandryScreen>
      <TopAppBar
        title={t(form ? 'Kiểm tra và chỉnh sửa' : 'Ảnh hoá đơn')}
        onBack={goBack}
        backDisabled={saving}
        action={
          receipt && !form ? (
            <IconButton
              variant="surface"
              icon="dots-horizontal"
              label={t('Công cụ hoá đơn')}
              expanded={isMenuOpen}
              onPress={() => setIsMenuOpen(!isMenuOpen)}
            />
          ) : null
        }
      />
      {!receipt && loadState === 'loading' ? (
        <ActivityIndicator color={colors.primary} accessibilityLabel={t('Đang tải hóa đơn')} />
      ) : null}
      {form ? (
        <View style={styles.review}>
          {receipt?.storagePath ? <ReceiptPhotoWithViewer receipt={receipt} photo={photo} /> : null}
          <ReceiptFormFields form={form} formControls={formControls} notice={notice} />
        </View>
      ) : receipt ? (
        <ReceiptView
          receipt={receipt}
          photo={photo}
          isMenuOpen={isMenuOpen}
          onCloseMenu={() => setIsMenuOpen(false)}
          onEdit={() => formControls.openForm(receipt)}
          onMessage={formControls.setMessage}
          notice={notice}
        />
      ) : (
        notice
      )}
    </TandryScreen>
  );
}

const styles = StyleSheet.create({ review: { gap: 20 } });
