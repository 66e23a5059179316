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
import { useHubCopy } from './useProfileTexts';

/** Who this is. A press opens what can be changed about it. */
export function ProfileHeader({ name, onPress }: { name: string; onPress: () => void }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('profile');
  const copy = useHubCopy();
  const { session, localMode } = useAuth();
  const given = name.trim();
  return (
    <AccessiblePressable accessibilityLabel={copy.editProfile} onPress={onPress} style={styles.header}>
      <Avatar name={name} />
      <View style={styles.words}>
        <TandryText numberOfLines={1} adjustsFontSizeToFit minimumFontScale={0.85} style={styles.name}>
          {given && given !== defaultGuestName ? given : t('Bạn của TanDry')}
        </TandryText>
        <TandryText numberOfLines={1} style={styles.address}>
          {session?.user.email || t('Lưu riêng an toàn trên máy')}
        </TandryText>
      </View>
      {localMode ? <Chip size="small" label={copy.onDevice} style={styles.chip} /> : null}
    </AccessiblePressable>
  );
}

export function Avatar({ name }: { name: string }) {
  const { styles } = useMobileStyles(makeStyles);
  // An accent may have come as a character of its own.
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
    words: { flexGrow: 1, flexShrink: 1, flexBasis: '40%' },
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
