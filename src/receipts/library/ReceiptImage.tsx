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
import { getTextColorStyle, memoizeStyle } from '@/src/design/memoizeStyle';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { openImageForDisplay } from '@/src/platform/images';

export interface ReceiptImageProps
  extends Pick<ImageProps, 'resizeMode' | 'resizeMethod' | 'accessible' | 'accessibilityLabel'> {
  uri?: string | null;
  /** True while the URI of the photo is being loaded. */
  loading?: boolean;
  /** True if the photo couldn't be loaded. */
  failed?: boolean;
  /** Increase this number to load the photo again after an error. */
  attempt?: number;
  style?: StyleProp<ViewStyle>;
  imageStyle?: StyleProp<ImageStyle>;
  loadingLabel?: string;
  errorLabel?: string;
  retryLabel?: string;
  onRetry?: () => void;
  onImageLoad?: () => void;
  onImageError?: () => void;
  /** The color of the spinner and the retry button. */
  indicatorColor?: string;
  textColor?: string;
  /** True if the photo is shown in a small frame. */
  compact?: boolean;
  /** Shown if the receipt has no photo. */
  emptyFallback?: ReactNode;
}

/** Shows a receipt photo, with a spinner while it is loading and a retry button after an error. */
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
  const [lastResult, setLastResult] = useState<{ uri: string; attempt: number; isLoaded: boolean } | null>(
    null,
  );
  const result = lastResult?.uri === uri && lastResult?.attempt === attempt ? lastResult : null;
  const hasLoadingFailed = failed || result?.isLoaded === false;
  const isLoading = !hasLoadingFailed && (loading || Boolean(uri && !result));

  return (
    <View style={[styles.frame, style]}>
      {uri && !hasLoadingFailed ? (
        <Photo
          key={attempt}
          {...image}
          uri={uri}
          onLoaded={() => {
            setLastResult({ uri, attempt, isLoaded: true });
            onImageLoad?.();
          }}
          onFailed={() => {
            setLastResult({ uri, attempt, isLoaded: false });
            onImageError?.();
          }}
        />
      ) : null}
      {uri || isLoading || hasLoadingFailed ? null : emptyFallback}
      {isLoading ? (
        <View style={[styles.overlay, styles.ignoreTouches]}>
          <ActivityIndicator color={indicatorColor ?? colors.link} accessibilityLabel={loadingLabel} />
        </View>
      ) : null}
      {hasLoadingFailed ? (
        <View style={[styles.overlay, compact ? styles.compactOverlay : styles.largeOverlay]}>
          <TandryText style={[compact ? styles.compactError : styles.error, getTextColorStyle(textColor)]}>
            {errorLabel}
          </TandryText>
          {onRetry ? (
            <AccessiblePressable
              onPress={onRetry}
              accessibilityLabel={retryLabel}
              style={[
                styles.retry,
                compact ? styles.compactRetry : styles.largeRetry,
                borderColorStyle(indicatorColor ?? colors.primary),
              ]}
            >
              <TandryText style={[styles.retryLabel, getTextColorStyle(indicatorColor ?? colors.primary)]}>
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
  onLoaded: () => void;
  onFailed: () => void;
}

function Photo({
  uri,
  imageStyle,
  resizeMode = 'cover',
  resizeMethod = 'resize',
  onLoaded,
  onFailed,
  ...image
}: PhotoProps) {
  const [displayUri, setDisplayUri] = useState<string | null>(null);
  const reportFailure = useEffectEvent(onFailed);
  useEffect(() => {
    let isResultNeeded = true;
    const displayPhoto = openImageForDisplay(uri);
    displayPhoto.then(
      (photo) => isResultNeeded && setDisplayUri(photo.uri),
      () => isResultNeeded && reportFailure(),
    );
    return () => {
      isResultNeeded = false;
      setDisplayUri(null);
      displayPhoto.then((photo) => photo.release()).catch(() => {});
    };
  }, [uri]);

  if (!displayUri) return null;
  return (
    <Image
      {...image}
      source={{ uri: displayUri }}
      resizeMode={resizeMode}
      resizeMethod={resizeMethod}
      onLoad={onLoaded}
      onError={onFailed}
      style={[StyleSheet.absoluteFill, imageStyle]}
    />
  );
}

const borderColorStyle = memoizeStyle((borderColor: string) => ({ borderColor }));

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    frame: { overflow: 'hidden', alignItems: 'center', justifyContent: 'center' },
    overlay: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
    ignoreTouches: { pointerEvents: 'none' },
    largeOverlay: { gap: 12, padding: 16 },
    compactOverlay: { gap: 6, padding: 6 },
    error: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
    compactError: { ...figmaType.captionStrong, color: colors.muted, textAlign: 'center' },
    retry: {
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: 12,
      borderRadius: figmaRadii.pill,
      borderWidth: 1,
    },
    largeRetry: { minWidth: 96, minHeight: 40 },
    compactRetry: { minWidth: 72, minHeight: 32 },
    retryLabel: figmaType.button,
  });
