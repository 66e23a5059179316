import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { routes } from '@/src/design/routes';
import { formatCalendarDate, formatSmallestUnits } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { onForegroundChange } from '@/src/platform/device';
import { randomUuid } from '@/src/platform/encryption';
import { tandryApi } from '@/src/session/tandryApi';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import { cashflowSettlements, settlementCloud, settlementStatus } from './cashflowSettlements';
import { Block, CardLine, EndingLine, Pager, SettlementButton, usePages } from './components';
import type { SettlementCopies } from './settlementStore';
import type { SettlementLink } from './settlements';
import { useCardStep } from './useCardAction';
import { useSessionOf } from './useOwnerSession';
import { useStay } from './useTaskGuard';

interface SettlementCloudCardProps {
  owner: string;
  /** The device's links are others now. */
  onChange: () => void;
  onBusyChange: (busy: boolean) => void;
}

/** Compares the device's links with the cloud's, and puts one copy in place of the other. Nothing moves by itself. */
export function SettlementCloudCard({ owner, onChange, onBusyChange }: SettlementCloudCardProps) {
  const { t } = useTranslation('cashflow');
  const session = useSessionOf(owner);
  const { document: status, failed } = useOwnerDocument(settlementStatus, owner);
  const { busy, ending, take, forget } = useCardStep();
  const stay = useStay();
  const [copies, setCopies] = useState<SettlementCopies | null>(null);
  const [recoveryOpen, setRecoveryOpen] = useState(false);

  // Whoever comes back compares anew: the other phone may have been busy.
  useEffect(
    () =>
      onForegroundChange((foreground) => {
        if (foreground) return;
        setCopies(null);
        setRecoveryOpen(false);
        forget();
      }),
    [forget],
  );

  if (!session || !tandryApi) return null;
  const api = tandryApi;

  type Cloud = ReturnType<typeof settlementCloud>;
  const exchange = (work: (cloud: Cloud, isHere: () => boolean) => Promise<string | null>) =>
    take(async () => {
      const { signal, isHere } = stay();
      onBusyChange(true);
      try {
        return await work(settlementCloud(api, session, signal), isHere);
      } finally {
        onBusyChange(false);
      }
    }, 'settlementCloudError');

  const compare = () =>
    exchange(async ({ fetchCloud }, isHere) => {
      setCopies(null);
      setCopies(await cashflowSettlements.review(owner, fetchCloud, isHere));
      return null;
    });
  /** Without copies, what was sent and never confirmed goes once more. */
  const publish = (seen: SettlementCopies | null) =>
    exchange(async ({ fetchCloud, send }, isHere) => {
      await cashflowSettlements.publish(owner, seen, fetchCloud, send, randomUuid, isHere);
      setCopies(null);
      return 'settlementCloudSaved';
    });
  const adopt = (seen: SettlementCopies) =>
    exchange(async ({ fetchCloud }, isHere) => {
      await cashflowSettlements.adopt(owner, seen, fetchCloud, isHere);
      setCopies(null);
      onChange();
      return 'settlementCloudSaved';
    });

  return (
    <Block framed>
      <CardLine kind="title">{t('settlementCloudTitle')}</CardLine>
      <CardLine kind="note">{t('settlementCloudNotice')}</CardLine>
      {status?.pending ? (
        <>
          <CardLine kind="news">{t('settlementCloudPending')}</CardLine>
          <SettlementButton label={t('settlementCloudRetry')} onPress={() => publish(null)} disabled={busy} />
        </>
      ) : (
        <SettlementButton label={t('settlementCloudReview')} onPress={compare} disabled={busy} />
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
          <LinkPairs device={copies.local.links} cloud={copies.remote.links} />
          <SettlementButton
            label={t('settlementCloudPublish')}
            onPress={() => publish(copies)}
            disabled={busy}
          />
          <SettlementButton label={t('settlementCloudAdopt')} onPress={() => adopt(copies)} disabled={busy} />
        </>
      ) : null}
      {ending || !failed ? (
        <EndingLine ending={ending} t={t} />
      ) : (
        <CardLine kind="error">{t('settlementCloudError')}</CardLine>
      )}
      {status?.recovery ? (
        <>
          <SettlementButton
            label={t('settlementCloudRecovery')}
            onPress={() => setRecoveryOpen(!recoveryOpen)}
          />
          {recoveryOpen ? <LinkPairs device={status.recovery.links} /> : null}
        </>
      ) : null}
    </Block>
  );
}

interface LinkPairsProps {
  device: SettlementLink[];
  /** Left out where there is nothing to compare with. */
  cloud?: SettlementLink[];
}

/** The links of both copies side by side: those of one payment that was due stand together. */
function LinkPairs({ device, cloud }: LinkPairsProps) {
  const { t } = useTranslation('cashflow');
  const router = useRouter();
  const { language } = useAppTheme();
  const copies = [device, cloud ?? []].map(
    (links) => new Map(links.map((link) => [link.occurrenceId, link])),
  );
  const { shown, ...pages } = usePages([...new Set(copies.flatMap((links) => [...links.keys()]))]);
  const describe = (link?: SettlementLink) =>
    link
      ? `${formatCalendarDate(link.day, language)} · ${formatSmallestUnits(link.amount, language, link.currency)}`
      : t('settlementCloudMissing');
  return (
    <>
      {shown.map((occurrenceId, index) => {
        const [onDevice, inCloud] = copies.map((links) => links.get(occurrenceId));
        const sameSource = onDevice?.transactionId === inCloud?.transactionId;
        const source = (copy: string, { transactionId }: SettlementLink) => (
          <SettlementButton
            label={sameSource ? t('settlementCloudSource') : `${copy}: ${t('settlementCloudSource')}`}
            onPress={() => router.push(routes.transaction(transactionId))}
          />
        );
        return (
          <Block key={occurrenceId} framed>
            <CardLine>{t('settlementCloudNumber', { count: pages.first + index + 1 })}</CardLine>
            <CardLine kind="note">{`${t('deviceCopy')}: ${describe(onDevice)}`}</CardLine>
            {cloud ? <CardLine kind="note">{`${t('cloudCopy')}: ${describe(inCloud)}`}</CardLine> : null}
            {onDevice ? source(t('deviceCopy'), onDevice) : null}
            {inCloud && !sameSource ? source(t('cloudCopy'), inCloud) : null}
          </Block>
        );
      })}
      <Pager pages={pages} previous={t('settlementPrevious')} next={t('settlementNext')} />
    </>
  );
}
