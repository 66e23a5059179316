import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { defaultGuestName } from '@/src/ledger/guestFinance';
import { useAuth } from '@/src/session/useAuth';
import { useProfileTexts } from './useProfileTexts';

/** Shows the user's name and email address. Pressing it opens the form to edit the profile. */
export function ProfileHeader({ name, onPress }: { name: string; onPress: () => void }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('profile');
  const profileTexts = useProfileTexts();
  const { session, localMode } = useAuth();
  const trimmedName = name.trim();
  return (
    <AccessiblePressable
      accessibilityLabel={profileTexts.editProfile}
      onPress={onPress}
      style={styles.header}
    >
      <Avatar name={name} />
      <View style={styles.texts}>
        <TandryText numberOfLines={1} adjustsFontSizeToFit minimumFontScale={0.85} style={styles.name}>
          {trimmedName && trimmedName !== defaultGuestName ? trimmedName : t('Bạn của TanDry')}
        </TandryText>
        <TandryText numberOfLines={1} style={styles.address}>
          {session?.user.email || t('Lưu riêng an toàn trên máy')}
        </TandryText>
      </View>
      {localMode ? <Chip size="small" label={profileTexts.onDevice} style={styles.chip} /> : null}
    </AccessiblePressable>
  );
}

export function Avatar({ name }: { name: string }) {
  const { styles } = useMobileStyles(makeStyles);
  // Some texts store a letter and its accent as two characters. This combines them.
  const [initial = 'b'] = name.trim().normalize('NFC');
  return (
    <View aria-hidden style={styles.avatar}>
      <TandryText maxFontSizeMultiplier={1.4} style={styles.initial}>
        {initial.toUpperCase()}
      </TandryText>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    header: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12, paddingVertical: 4 },
    texts: { flexGrow: 1, flexShrink: 1, flexBasis: '40%' },
    name: { ...figmaType.titleSection, color: colors.text },
    address: { ...figmaType.bodySmall, color: colors.muted },
    chip: { alignSelf: 'center' },
    avatar: {
      width: 60,
      height: 60,
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: 30,
      backgroundColor: colors.pocketCoral,
    },
    initial: { ...figmaType.display, color: colors.text },
  });
