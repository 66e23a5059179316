import { useRouter } from 'expo-router';
import { featureFlags } from '@/src/config/featureFlags';
import { routes } from '@/src/design/routes';
import { FieldRow } from '@/src/design/settingsComponents';
import { SettingsGroup } from './SettingsGroup';
import { useHubCopy } from './useProfileTexts';

const manage = [
  { icon: 'wallet-outline', room: 'wallets', route: routes.accounts },
  { icon: 'shopping-outline', room: 'categories', route: routes.categories },
  { icon: 'calendar-month-outline', room: 'recurring', route: routes.subscriptions },
  { icon: 'flash-outline', room: 'bills', route: routes.bills },
  { icon: 'heart-outline', room: 'keepsakes', route: routes.keepsakes },
  ...(featureFlags.learning
    ? ([{ icon: 'school-outline', room: 'learning', route: routes.learning }] as const)
    : []),
  { icon: 'chart-box-outline', room: 'insights', route: routes.insights },
  { icon: 'bell-outline', room: 'notifications', route: routes.notifications },
] as const;

const data = [
  { icon: 'cloud-upload-outline', room: 'backup', route: routes.restore },
  { icon: 'sync', room: 'sync', route: routes.syncConflicts },
] as const;

/** The ways to the other rooms. */
export function Doors({ group }: { group: 'manage' | 'data' }) {
  const copy = useHubCopy();
  const router = useRouter();
  return (
    <SettingsGroup label={copy[group]}>
      {(group === 'manage' ? manage : data).map(({ icon, room, route }) => (
        <FieldRow
          key={room}
          icon={icon}
          title={copy[room]}
          meta={copy[`${room}Meta`]}
          onPress={() => router.navigate(route)}
        />
      ))}
    </SettingsGroup>
  );
}
