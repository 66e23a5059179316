import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { routes } from '@/src/design/routes';
import { formatAmountInSmallestUnits, formatCalendarDate } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { onForegroundChange } from '@/src/platform/device';
import { randomUuid } from '@/src/platform/encryption';
import { tandryApi } from '@/src/session/tandryApi';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import {
  cashflowSettlements,
  createSettlementCloudAccess,
  settlementStatusSource,
} from './cashflowSettlements';
import {
  ActionMessageLine,
  CardLine,
  Pager,
  SettlementButton,
  usePagination,
  VerticalGroup,
} from './components';
import type { SettlementCopies } from './settlementStore';
import type { SettlementLink } from './settlements';
import { useCardAction } from './useCardAction';
import { useOwnerSession } from './useOwnerSession';
import { useTaskGuard } from './useTaskGuard';

interface SettlementCloudCardProps {
  owner: string;
  /** Called after data from the cloud has replaced the data on the device. */
  onChange: () => void;
  onBusyChange: (busy: boolean) => void;
}

/** Compares the linked payments on the device with those in the cloud. */
export function SettlementCloudCard({ owner, onChange, onBusyChange }: SettlementCloudCardProps) {
  const { t } = useTranslation('cashflow');
  const session = useOwnerSession(owner);
  const { document: status, failed } = useOwnerDocument(settlementStatusSource, owner);
  const { busy, message, run, clearMessage } = useCardAction();
  const createTaskGuard = useTaskGuard();
  const [copies, setCopies] = useState<SettlementCopies | null>(null);
  const [recoveryOpen, setRecoveryOpen] = useState(false);

  // Hides the comparison when the user leaves the app.
  useEffect(
    () =>
      onForegroundChange((isForeground) => {
        if (isForeground) return;
        setCopies(null);
        setRecoveryOpen(false);
        clearMessage();
      }),
    [clearMessage],
  );

  if (!session || !tandryApi) return null;
  const api = tandryApi;

  type Cloud = ReturnType<typeof createSettlementCloudAccess>;
  const runCloudAction = (task: (cloud: Cloud, isCurrent: () => boolean) => Promise<string | null>) =>
    run(async () => {
      const { unmountSignal, isCurrent } = createTaskGuard();
      onBusyChange(true);
      try {
        return await task(createSettlementCloudAccess(api, session, unmountSignal), isCurrent);
      } finally {
        onBusyChange(false);
      }
    }, 'settlementCloudError');

  const compareLinks = () =>
    runCloudAction(async ({ fetchCloud }, isCurrent) => {
      setCopies(null);
      setCopies(await cashflowSettlements.review(owner, fetchCloud, isCurrent));
      return null;
    });
  /** Replaces the linked payments in the cloud with those on the device. */
  const replaceCloudLinks = (reviewedCopies: SettlementCopies | null) =>
    runCloudAction(async ({ fetchCloud, send }, isCurrent) => {
      await cashflowSettlements.publish(owner, reviewedCopies, fetchCloud, send, randomUuid, isCurrent);
      setCopies(null);
      return 'settlementCloudSaved';
    });
  const replaceDeviceLinks = (reviewedCopies: SettlementCopies) =>
    runCloudAction(async ({ fetchCloud }, isCurrent) => {
      await cashflowSettlements.adopt(owner, reviewedCopies, fetchCloud, isCurrent);
      setCopies(null);
      onChange();
      return 'settlementCloudSaved';
    });

  return (
    <VerticalGroup framed>
      <CardLine kind="title">{t('settlementCloudTitle')}</CardLine>
      <CardLine kind="note">{t('settlementCloudNotice')}</CardLine>
      {status?.pending ? (
        <>
          <CardLine kind="status">{t('settlementCloudPending')}</CardLine>
          <SettlementButton
            label={t('settlementCloudRetry')}
            onPress={() => replaceCloudLinks(null)}
            disabled={busy}
          />
        </>
      ) : (
        <SettlementButton label={t('settlementCloudReview')} onPress={compareLinks} disabled={busy} />
      )}
      {copies && !status?.pending ? (
        <>
          <CardLine>
            {t('settlementCloudVersions', {
              local: copies.local.links.length,
              remote: copies.remote.links.length,
              revision: copies.remote.revision,
            })}
          </CardLine>
          <LinkComparison deviceLinks={copies.local.links} cloudLinks={copies.remote.links} />
          <SettlementButton
            label={t('settlementCloudPublish')}
            onPress={() => replaceCloudLinks(copies)}
            disabled={busy}
          />
          <SettlementButton
            label={t('settlementCloudAdopt')}
            onPress={() => replaceDeviceLinks(copies)}
            disabled={busy}
          />
        </>
      ) : null}
      {message || !failed ? (
        <ActionMessageLine message={message} t={t} />
      ) : (
        <CardLine kind="error">{t('settlementCloudError')}</CardLine>
      )}
      {status?.recovery ? (
        <>
          <SettlementButton
            label={t('settlementCloudRecovery')}
            onPress={() => setRecoveryOpen(!recoveryOpen)}
          />
          {recoveryOpen ? <LinkComparison deviceLinks={status.recovery.links} /> : null}
        </>
      ) : null}
    </VerticalGroup>
  );
}

interface LinkComparisonProps {
  deviceLinks: SettlementLink[];
  /** The linked payments in the cloud. Undefined if they are not loaded. */
  cloudLinks?: SettlementLink[];
}

/** For each planned payment, shows the linked transaction on the device and in the cloud. */
function LinkComparison({ deviceLinks, cloudLinks }: LinkComparisonProps) {
  const { t } = useTranslation('cashflow');
  const router = useRouter();
  const { language } = useAppTheme();
  const linksByOccurrenceId = [deviceLinks, cloudLinks ?? []].map(
    (links) => new Map(links.map((link) => [link.occurrenceId, link])),
  );
  const { visibleItems, ...pages } = usePagination([
    ...new Set(linksByOccurrenceId.flatMap((links) => [...links.keys()])),
  ]);
  const describeLink = (link?: SettlementLink) =>
    link
      ? `${formatCalendarDate(link.day, language)} · ${formatAmountInSmallestUnits(link.amount, language, link.currency)}`
      : t('settlementCloudMissing');
  return (
    <>
      {visibleItems.map((occurrenceId, index) => {
        const [deviceLink, cloudLink] = linksByOccurrenceId.map((links) => links.get(occurrenceId));
        const isSameTransaction = deviceLink?.transactionId === cloudLink?.transactionId;
        const renderTransactionButton = (copy: string, { transactionId }: SettlementLink) => (
          <SettlementButton
            label={isSameTransaction ? t('settlementCloudSource') : `${copy}: ${t('settlementCloudSource')}`}
            onPress={() => router.push(routes.transaction(transactionId))}
          />
        );
        return (
          <VerticalGroup key={occurrenceId} framed>
            <CardLine>{t('settlementCloudNumber', { count: pages.firstItemIndex + index + 1 })}</CardLine>
            <CardLine kind="note">{`${t('deviceCopy')}: ${describeLink(deviceLink)}`}</CardLine>
            {cloudLinks ? (
              <CardLine kind="note">{`${t('cloudCopy')}: ${describeLink(cloudLink)}`}</CardLine>
            ) : null}
            {deviceLink ? renderTransactionButton(t('deviceCopy'), deviceLink) : null}
            {cloudLink && !isSameTransaction ? renderTransactionButton(t('cloudCopy'), cloudLink) : null}
          </VerticalGroup>
        );
      })}
      <Pager pages={pages} previousPageLabel={t('settlementPrevious')} nextPageLabel={t('settlementNext')} />
    </>
  );
}
