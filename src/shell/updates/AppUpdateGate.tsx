import { FigmaButton } from '@/src/design/FigmaButton';
import { useTranslation } from '@/src/i18n/translator';
import { Overlay } from '@/src/platform/Overlay';
import { GateCard, GateText } from '@/src/shell/gates/GateCard';
import { type AppUpdate, useAppUpdate } from './AppUpdateProvider';
import { UpdateProgress } from './UpdateProgress';
import { showGate } from './updateRules';

/** Blocks the app if the installed version is too old. The user must then install an update. */
export function AppUpdateGate() {
  const update = useAppUpdate();
  return (
    <Overlay visible={showGate(update.state, update.required)} onRequestClose={() => {}}>
      <UpdateCard update={update} />
    </Overlay>
  );
}

function UpdateCard({ update }: { update: AppUpdate }) {
  const { t } = useTranslation('updates');
  const { state, isPlayChannel, openStore } = update;
  const progress = state.kind === 'downloading' ? state.progress : null;
  const { label, onPress } = getNextStep(update);
  const status = getStatusTextKey(update);
  return (
    <GateCard chip={t('gateTitle')} title={t('gateTitle')} body={t('gateBody')}>
      <GateText
        accessibilityRole={state.kind === 'failed' ? 'alert' : undefined}
        accessibilityLiveRegion="polite"
      >
        {status ? t(status, { progress }) : ''}
      </GateText>
      {progress === null ? (
        <>
          <FigmaButton fullWidth label={t(label)} onPress={onPress} />
          {isPlayChannel ? (
            <FigmaButton fullWidth variant="outline" label={t('gateStore')} onPress={openStore} />
          ) : null}
        </>
      ) : (
        <UpdateProgress percent={progress} />
      )}
    </GateCard>
  );
}

const isWaitingForPermission = ({ state }: AppUpdate) =>
  state.kind === 'needs-user-action' && state.action === 'openSettings';

function getStatusTextKey(update: AppUpdate): string | null {
  if (isWaitingForPermission(update)) return 'gatePermission';
  if (update.state.kind === 'downloading') return 'gateDownloading';
  return update.state.kind === 'failed' ? 'gateFailed' : null;
}

function getNextStep(update: AppUpdate): { label: string; onPress: () => void } {
  if (isWaitingForPermission(update)) return { label: 'gateOpenSettings', onPress: update.openSettings };
  switch (update.state.kind) {
    case 'needs-user-action':
    case 'downloaded':
      return { label: 'gateInstall', onPress: update.install };
    case 'failed':
      return { label: 'gateRetry', onPress: update.startRequired };
    default:
      return { label: 'gateUpdate', onPress: update.startRequired };
  }
}
