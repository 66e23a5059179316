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
import { ReviewFields } from './ReceiptFormFields';
import { PinnedReceipt } from './ReceiptPhotoWithViewer';
import { ReceiptView } from './ReceiptView';
import { useCloudReceipt } from './useCloudReceipt';
import { useReceiptReview } from './useReceiptForm';

export function ReceiptDetailScreen() {
  const { session } = useAuth();
  const { id, edit } = useLocalSearchParams<{ id: string; edit?: string }>();
  if (!session) return <Redirect href={routes.login} />;
  return <ReceiptDetail key={id} id={id} session={session} toReview={edit === '1'} />;
}

interface ReceiptDetailProps {
  id: string;
  session: AuthSession;
  /** The person came to correct it. Otherwise a receipt with a transaction shows on the transaction's page. */
  toReview: boolean;
}

function ReceiptDetail({ id, session, toReview }: ReceiptDetailProps) {
  const { colors } = useAppTheme();
  const { t } = useTranslation('common');
  const router = useRouter();
  const { receipt, latest, learn } = useCloudReceipt(session, id, (one) => toReview || !one.transactionId);
  const review = useReceiptReview({ session, onSaved: learn, leaves: toReview });
  const { form, saving, close } = review;
  const shownOn = toReview ? null : receipt?.transactionId;
  const photo = useReceiptPhoto({ owner: session.user.id, path: shownOn ? null : receipt?.storagePath });
  const [toolsOpen, setToolsOpen] = useState(false);

  const [begun, setBegun] = useState(false);
  if (toReview && !begun && latest === 'known' && receipt?.lineItems) {
    setBegun(true);
    review.start(receipt);
  }

  const closesForm = form !== null && !toReview;
  useEffect(() => {
    if (!closesForm && !saving) return;
    return onBackButton(() => {
      if (!saving) close();
      return true;
    });
  }, [closesForm, saving, close]);
  const goBack = () => {
    if (closesForm) close();
    else if (router.canGoBack()) router.back();
    else router.replace(routes.transactions);
  };

  if (shownOn) return <Redirect href={routes.transaction(shownOn)} />;
  const message = review.message ?? (latest === 'failed' && !receipt ? 'Không tải được hóa đơn.' : null);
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
              expanded={toolsOpen}
              onPress={() => setToolsOpen(!toolsOpen)}
            />
          ) : null
        }
      />
      {!receipt && latest === 'asking' ? (
        <ActivityIndicator color={colors.primary} accessibilityLabel={t('Đang tải hóa đơn')} />
      ) : null}
      {form ? (
        <View style={styles.review}>
          {receipt?.storagePath ? <PinnedReceipt receipt={receipt} photo={photo} /> : null}
          <ReviewFields form={form} review={review} notice={notice} />
        </View>
      ) : receipt ? (
        <ReceiptView
          receipt={receipt}
          photo={photo}
          toolsOpen={toolsOpen}
          onCloseTools={() => setToolsOpen(false)}
          onReview={() => review.start(receipt)}
          onMessage={review.setMessage}
          notice={notice}
        />
      ) : (
        notice
      )}
    </TandryScreen>
  );
}

const styles = StyleSheet.create({ review: { gap: 20 } });
