/*
 * Renders an element inside the providers that screens depend on, at a fixed phone size.
 */
import { render } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { AppAppearanceProvider } from '@/src/design/appearance';

/**
 * These fixed metrics let SafeAreaProvider render its children at once, without waiting for a
 * native measurement.
 */
const phoneSize = {
  frame: { x: 0, y: 0, width: 412, height: 892 },
  insets: { top: 24, bottom: 24, left: 0, right: 0 },
};

/** Renders a component with the app's theme and language. */
export const renderScreen = (element: ReactElement) =>
  render(element, {
    wrapper: ({ children }) => (
      <SafeAreaProvider initialMetrics={phoneSize}>
        <AppAppearanceProvider>{children}</AppAppearanceProvider>
      </SafeAreaProvider>
    ),
  });
