/*
 * Runs `finishReceiptFlow` in a real router with simple pages, and checks the screen that opens
 * and what is left behind it.
 */
import { act, screen } from '@testing-library/react-native';
import { router, Stack, Tabs, useLocalSearchParams } from 'expo-router';
import { renderRouter } from 'expo-router/testing-library';
import { Text } from 'react-native';
import { finishReceiptFlow } from './finishReceiptFlow';

/**
 * Each page prints its own parameters, so finding that text shows which screen is open.
 */
const Page = () => <Text>{JSON.stringify(useLocalSearchParams())}</Text>;
const routes = {
  _layout: () => <Stack />,
  '(tabs)/_layout': () => <Tabs />,
  '(tabs)/index': Page,
  '(tabs)/transactions': Page,
  'capture/index': Page,
  'transactions/new': Page,
  'receipt-saved': Page,
};

// "2024-13" isn't a month, so the home screen gets an empty `receiptMonth`. The saved screen still
// gets the text unchanged.
test.each([
  ['/', '2024-05', '2024-05'],
  ['/transactions', '2024-13', ''],
])('opens the home screen after a receipt is saved: %s', async (start, month, shownMonth) => {
  await renderRouter(routes, { initialUrl: start });
  await act(() => router.push('/capture'));
  await act(() => router.push('/transactions/new'));
  await act(() => finishReceiptFlow(router, { transactionId: 't', month }));
  screen.getByText(JSON.stringify({ transactionId: 't', month }));
  await act(() => router.back());
  screen.getByText(JSON.stringify({ receiptMonth: shownMonth }));
  // Home is the last screen left, so the user can't go back to the capture screen or the form.
  expect(router.canGoBack()).toBe(false);
});
