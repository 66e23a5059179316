import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import {
  ActivityIndicator,
  Image,
  type ImageProps,
  type ImageStyle,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { memoizeStyle, textColorStyle } from '@/src/design/memoizeStyle';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { createDisplayUri } from '@/src/platform/images';

export interface ReceiptImageProps
  extends Pick<ImageProps, 'resizeMode' | 'resizeMethod' | 'accessible' | 'accessibilityLabel'> {
  uri?: string | null;
  /** The photo is still being looked for. */
  loading?: boolean;
  /** There is none to be had. */
  failed?: boolean;
  /** With a new number, a photo that could not be drawn gets another chance. */
  attempt?: number;
  style?: StyleProp<ViewStyle>;
  imageStyle?: StyleProp<ImageStyle>;
  loadingLabel?: string;
  errorLabel?: string;
  retryLabel?: string;
  onRetry?: () => void;
  onImageLoad?: () => void;
  onImageError?: () => void;
  /** Of the spinner and the retry button; for a ground that does not follow the theme. */
  indicatorColor?: string;
  textColor?: string;
  /** For a small frame. */
  compact?: boolean;
  /** Stands in for a receipt that has no photo. */
  emptyFallback?: ReactNode;
}

/** The frame of every receipt photo: it tells what it is waiting for, and what went wrong. */
export function ReceiptImage({
  uri,
  loading = false,
  failed = false,
  attempt = 0,
  style,
  loadingLabel,
  errorLabel,
  retryLabel,
  onRetry,
  onImageLoad,
  onImageError,
  indicatorColor,
  textColor,
  compact = false,
  emptyFallback,
  ...image
}: ReceiptImageProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const [last, setLast] = useState<{ uri: string; attempt: number; drawn: boolean } | null>(null);
  const outcome = last?.uri === uri && last?.attempt === attempt ? last : null;
  const hasFailed = failed || outcome?.drawn === false;
  const isLoading = !hasFailed && (loading || Boolean(uri && !outcome));

  return (
    <View style={[styles.frame, style]}>
      {uri && !hasFailed ? (
        <Photo
          key={attempt}
          {...image}
          uri={uri}
          onDrawn={() => {
            setLast({ uri, attempt, drawn: true });
            onImageLoad?.();
          }}
          onFailed={() => {
            setLast({ uri, attempt, drawn: false });
            onImageError?.();
          }}
        />
      ) : null}
      {uri || isLoading || hasFailed ? null : emptyFallback}
      {isLoading ? (
        <View style={[styles.veil, styles.untouchable]}>
          <ActivityIndicator color={indicatorColor ?? colors.link} accessibilityLabel={loadingLabel} />
        </View>
      ) : null}
      {hasFailed ? (
        <View style={[styles.veil, compact ? styles.compactVeil : styles.roomyVeil]}>
          <TandryText style={[compact ? styles.compactError : styles.error, textColorStyle(textColor)]}>
            {errorLabel}
          </TandryText>
          {onRetry ? (
            <AccessiblePressable
              onPress={onRetry}
              accessibilityLabel={retryLabel}
              style={[
                styles.retry,
                compact ? styles.compactRetry : styles.roomyRetry,
                framed(indicatorColor ?? colors.primary),
              ]}
            >
              <TandryText style={[styles.retryLabel, textColorStyle(indicatorColor ?? colors.primary)]}>
                {retryLabel}
              </TandryText>
            </AccessiblePressable>
          ) : null}
        </View>
      ) : null}
    </View>
  );
}

interface PhotoProps extends Pick<ReceiptImageProps, 'imageStyle'>, Omit<ImageProps, 'source' | 'style'> {
  uri: string;
  onDrawn: () => void;
  onFailed: () => void;
}

function Photo({
  uri,
  imageStyle,
  resizeMode = 'cover',
  resizeMethod = 'resize',
  onDrawn,
  onFailed,
  ...image
}: PhotoProps) {
  const [shown, setShown] = useState<string | null>(null);
  const fail = useEffectEvent(onFailed);
  useEffect(() => {
    let wanted = true;
    const opening = createDisplayUri(uri);
    opening.then(
      (photo) => wanted && setShown(photo.uri),
      () => wanted && fail(),
    );
    return () => {
      wanted = false;
      setShown(null);
      opening.then((photo) => photo.release()).catch(() => {});
    };
  }, [uri]);

  if (!shown) return null;
  return (
    <Image
      {...image}
      source={{ uri: shown }}
      resizeMode={resizeMode}
      resizeMethod={resizeMethod}
      onLoad={onDrawn}
      onError={onFailed}
      style={[StyleSheet.absoluteFill, imageStyle]}
    />
  );
}

const framed = memoizeStyle((borderColor: string) => ({ borderColor }));

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    frame: { overflow: 'hidden', alignItems: 'center', justifyContent: 'center' },
    veil: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
    untouchable: { pointerEvents: 'none' },
    roomyVeil: { gap: 12, padding: 16 },
    compactVeil: { gap: 6, padding: 6 },
    error: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
    compactError: { ...figmaType.captionStrong, color: colors.muted, textAlign: 'center' },
    retry: {
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: 12,
      borderRadius: figmaRadii.pill,
      borderWidth: 1,
    },
    roomyRetry: { minWidth: 96, minHeight: 40 },
    compactRetry: { minWidth: 72, minHeight: 32 },
    retryLabel: figmaType.button,
  });
