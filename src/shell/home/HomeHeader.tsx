import { useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { IconButton } from '@/src/design/IconButton';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

interface HomeHeaderProps {
  title: string;
  dateText: string;
  /** The text that screen readers read for the bell button. */
  bell: string;
}

export function HomeHeader({ title, dateText, bell }: HomeHeaderProps) {
  const { styles } = useMobileStyles(makeStyles);
  const router = useRouter();
  return (
    <View style={styles.row}>
      <View style={styles.textColumn}>
        <TandryText style={styles.date}>{dateText}</TandryText>
        <TandryText accessibilityRole="header" numberOfLines={2} style={styles.title}>
          {title}
        </TandryText>
      </View>
      <IconButton
        icon="bell-outline"
        label={bell}
        variant="surface"
        onPress={() => router.push(routes.notifications)}
      />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    textColumn: { flex: 1 },
    date: { ...figmaType.bodySmall, color: colors.muted },
    title: { ...figmaType.display, color: colors.text },
  });
