import { useRouter } from 'expo-router';
import type { ReactNode, Ref } from 'react';
import { type ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView, useSafeAreaInsets } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { TandryScrollView } from '@/src/design/TandryScrollView';
import { TopAppBar } from '@/src/design/TopAppBar';
import { paperSpace } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

/** Returns a function that goes back, or to the home screen if there is no previous screen. */
export function useGoBack(): () => void {
  const router = useRouter();
  return () => (router.canGoBack() ? router.back() : router.replace(routes.home));
}

interface ForecastLayoutProps {
  children: ReactNode;
  /** Buttons that stay at the bottom of the screen. */
  bottomButtons?: ReactNode;
  ref?: Ref<ScrollView>;
}

export function ForecastLayout({ children, bottomButtons, ref }: ForecastLayoutProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('forecast');
  const { bottom } = useSafeAreaInsets();
  const goBack = useGoBack();
  return (
    <SafeAreaView edges={['top', 'left', 'right']} style={styles.screen}>
      <TopAppBar title={t('screenTitle')} onBack={goBack} style={styles.bar} />
      <TandryScrollView ref={ref} contentContainerStyle={styles.content}>
        {children}
      </TandryScrollView>
      {bottomButtons ? (
        <View style={[styles.bottomButtons, { paddingBottom: Math.max(12, bottom) }]}>{bottomButtons}</View>
      ) : null}
    </SafeAreaView>
  );
}

const makeStyles = (colors: MobileColors) => {
  const columnStyle = { width: '100%', maxWidth: 720, alignSelf: 'center' } as const;
  return StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    bar: { ...columnStyle, marginBottom: 0, paddingTop: 8, paddingHorizontal: paperSpace.screen },
    content: { gap: 16, paddingHorizontal: paperSpace.screen, paddingTop: 8 },
    bottomButtons: { ...columnStyle, gap: 4, paddingTop: 12, paddingHorizontal: paperSpace.screen },
  });
};
