/*
 * Renders a warning with a retry button, either in the normal layout or floating over other
 * content. It keeps no state of its own: the caller decides when it appears, when the button is
 * disabled and what a press does.
 */
import { StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { Notice } from '@/src/design/Notice';
import { useTranslation } from '@/src/i18n/translator';

interface StorageNoticeProps {
  /** True if the notice is shown on top of a lesson. */
  floating?: boolean;
  busy: boolean;
  onRetry: () => void;
}

/** Tells the user that the learning progress couldn't be loaded or saved. */
export function StorageNotice({ floating = false, busy, onRetry }: StorageNoticeProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  // Used only when floating: the notice then starts 64 below the inset, so an inset of 40 gives a
  // top of 104.
  const { top } = useSafeAreaInsets();
  return (
    <Notice
      tone="warning"
      body={t('storageError')}
      liveRegion="assertive"
      style={floating && [styles.floating, { top: top + 64 }]}
      action={
        <FigmaButton
          variant={floating ? 'text' : 'outline'}
          size="medium"
          label={t('retryStorage')}
          disabled={busy}
          onPress={onRetry}
        />
      }
    />
  );
}

const makeStyles = () => StyleSheet.create({ floating: { position: 'absolute', left: 12, right: 12 } });
