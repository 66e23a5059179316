/*
 * Loads a screen's component on mount and shows a waiting screen, the loaded screen or an error
 * page with a retry button.
 */
import { type ComponentType, useCallback, useEffect, useState } from 'react';
import { FigmaButton } from '@/src/design/FigmaButton';
import { LoadingScreen } from '@/src/design/LoadingScreen';
import { useTranslation } from '@/src/i18n/translator';
import { GateScreen } from './gates/GateScreen';

interface LazyScreenProps {
  /** Loads the code of the screen. */
  loadScreen: () => Promise<ComponentType>;
}

/** A screen whose code is loaded only when the user opens it. */
export function LazyScreen({ loadScreen }: LazyScreenProps) {
  const { t } = useTranslation('rooms');
  // An empty object means loading. The component is wrapped in an object because React would call
  // a bare function passed to `setState` as an updater.
  const [{ Screen, hasFailed }, setState] = useState<{ Screen?: ComponentType; hasFailed?: boolean }>({});
  // `loadScreen` should keep its identity between renders, because a new function starts loading
  // again.
  const startLoading = useCallback(() => {
    setState({});
    loadScreen().then(
      (LoadedScreen) => setState({ Screen: LoadedScreen }),
      () => setState({ hasFailed: true }),
    );
  }, [loadScreen]);
  useEffect(startLoading, [startLoading]);

  if (Screen) return <Screen />;
  if (!hasFailed) return <LoadingScreen label={t('opening')} />;
  return (
    <GateScreen art="error" title={t('missingTitle')} body={t('missingBody')}>
      <FigmaButton variant="outline" label={t('openAgain')} onPress={startLoading} />
    </GateScreen>
  );
}
