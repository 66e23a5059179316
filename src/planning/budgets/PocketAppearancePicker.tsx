import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { fitFontSize } from '@/src/design/fitFontSize';
import { getBackgroundStyle } from '@/src/design/memoizeStyle';
import { Overline } from '@/src/design/Overline';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { paperArtOptions, resolvePaperAsset } from '@/src/design/paperAssets';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { type PocketAppearance, pocketTones } from './pocketAppearance';

const colorLabelKeys = {
  pocketCoral: 'paperCoral',
  pocketMint: 'paperMint',
  pocketBlue: 'paperBlue',
  pocketLilac: 'paperLilac',
};

interface PocketAppearancePickerProps {
  value: PocketAppearance;
  onChange: (value: PocketAppearance) => void;
  /** The budget's name, shown in the preview. */
  name: string;
  amount: string;
  disabled?: boolean;
}

/** Lets the user choose a picture and a color for a budget's card. */
export function PocketAppearancePicker({
  value,
  onChange,
  name,
  amount,
  disabled = false,
}: PocketAppearancePickerProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('overview');
  return (
    <View style={styles.column}>
      <AppearancePreview value={value} name={name} amount={amount} />
      <Overline>{t('pocketArt')}</Overline>
      <ScrollView
        horizontal
        keyboardShouldPersistTaps="handled"
        showsHorizontalScrollIndicator={false}
        style={styles.scroller}
      >
        <View accessibilityRole="radiogroup" accessibilityLabel={t('pocketArt')} style={styles.arts}>
          {paperArtOptions.map(({ id, label }) => (
            <AccessiblePressable
              key={id}
              accessibilityRole="radio"
              accessibilityLabel={t(label)}
              accessibilityState={{ checked: value.assetId === id }}
              disabled={disabled}
              onPress={() => onChange({ ...value, assetId: id })}
              style={[styles.art, value.assetId === id && styles.chosenArt]}
            >
              <PaperArt id={id} style={styles.picture} />
            </AccessiblePressable>
          ))}
        </View>
      </ScrollView>
      <Overline>{t('pocketColor')}</Overline>
      <View accessibilityRole="radiogroup" accessibilityLabel={t('pocketColor')} style={styles.tones}>
        {pocketTones.map((tone) => (
          <AccessiblePressable
            key={tone}
            accessibilityRole="radio"
            accessibilityLabel={t(colorLabelKeys[tone])}
            accessibilityState={{ checked: value.tone === tone }}
            disabled={disabled}
            onPress={() => onChange({ ...value, tone })}
            style={[styles.tone, value.tone === tone && styles.chosenTone]}
          >
            <View style={[styles.circle, getBackgroundStyle(colors[tone])]}>
              {value.tone === tone ? <AppIcon name="check" size={16} color={colors.text} /> : null}
            </View>
          </AccessiblePressable>
        ))}
      </View>
      <TandryText style={styles.note}>{t('pocketDeviceOnly')}</TandryText>
    </View>
  );
}

function AppearancePreview({
  value,
  name,
  amount,
}: Pick<PocketAppearancePickerProps, 'value' | 'name' | 'amount'>) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('overview');
  const { fontScale } = useWindowDimensions();
  const availableWidth = (previewWidth - 2 * 14) / fontScale;
  const paperStyle = getBackgroundStyle(colors[value.tone]);
  return (
    <View style={styles.preview}>
      <View style={[styles.tab, paperStyle]}>
        <TandryText numberOfLines={1} style={styles.name}>
          {name}
        </TandryText>
      </View>
      <View style={[styles.body, paperStyle]}>
        <PaperArt id={resolvePaperAsset(value.assetId)} style={styles.sticker} />
        <TandryText maxFontSizeMultiplier={1.2} style={styles.caption}>
          {t('pocketMonthly')}
        </TandryText>
        <TandryText
          numberOfLines={1}
          adjustsFontSizeToFit
          style={[
            styles.amount,
            { fontSize: fitFontSize(amount, figmaType.amountPocket.fontSize, availableWidth) },
          ]}
        >
          {amount}
        </TandryText>
      </View>
    </View>
  );
}

const previewWidth = 176;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    column: { gap: 10 },

    preview: {
      alignSelf: 'center',
      width: previewWidth,
      marginVertical: 14,
      transform: [{ rotate: '-6deg' }],
    },
    tab: {
      alignSelf: 'flex-start',
      maxWidth: '84%',
      minHeight: 28,
      justifyContent: 'center',
      paddingHorizontal: 12,
      borderTopLeftRadius: figmaRadii.pocketTab,
      borderTopRightRadius: figmaRadii.pocketTab,
    },
    name: { ...figmaType.captionStrong, color: colors.text },
    body: {
      minHeight: 118,
      marginTop: -2,
      justifyContent: 'flex-end',
      padding: 14,
      borderRadius: figmaRadii.card,
      borderTopLeftRadius: 0,
    },
    sticker: {
      position: 'absolute',
      right: 10,
      top: -8,
      width: 64,
      height: 64,
      transform: [{ rotate: '8deg' }],
    },
    caption: { ...figmaType.bodySmall, color: colors.text },
    amount: { ...figmaType.amountPocket, color: colors.text, fontVariant: ['tabular-nums'] },

    // The list of pictures is as wide as the sheet.
    scroller: { marginHorizontal: -20 },
    arts: { flexDirection: 'row', gap: 8, paddingHorizontal: 20 },
    art: {
      width: 60,
      height: 60,
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: 16,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.paper,
    },
    chosenArt: { borderWidth: 2, borderColor: colors.primary },
    picture: { width: 44, height: 44 },

    tones: { flexDirection: 'row', gap: 8 },
    tone: {
      width: 48,
      height: 48,
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: 24,
      borderWidth: 2,
      borderColor: 'transparent',
    },
    chosenTone: { borderColor: colors.primary },
    circle: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center', borderRadius: 16 },
    note: { ...figmaType.bodySmall, color: colors.muted },
  });
