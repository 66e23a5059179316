/*
 * Draws one of two groups of links, each row with an icon, a title and a short description. The
 * links are fixed lists, and `group` selects both the list and its heading. Pressing a row opens
 * its route.
 */
import { useRouter } from 'expo-router';
import { featureFlags } from '@/src/config/featureFlags';
import { routes } from '@/src/design/routes';
import { FieldRow } from '@/src/design/settingsComponents';
import { SettingsGroup } from './SettingsGroup';
import { useProfileTexts } from './useProfileTexts';

/**
 * `textKey` finds two texts: `wallets` gives the title `wallets` and the description
 * `walletsMeta`, so a new link needs both. `as const` keeps the exact keys in the type, which lets
 * TypeScript check them. The list is built once, when the module loads, and has 8 links with the
 * learning feature and 7 without it.
 */
const managementLinks = [
  { icon: 'wallet-outline', textKey: 'wallets', route: routes.accounts },
  { icon: 'shopping-outline', textKey: 'categories', route: routes.categories },
  { icon: 'calendar-month-outline', textKey: 'recurring', route: routes.subscriptions },
  { icon: 'flash-outline', textKey: 'bills', route: routes.bills },
  { icon: 'heart-outline', textKey: 'keepsakes', route: routes.keepsakes },
  ...(featureFlags.learning
    ? ([{ icon: 'school-outline', textKey: 'learning', route: routes.learning }] as const)
    : []),
  { icon: 'chart-box-outline', textKey: 'insights', route: routes.insights },
  { icon: 'bell-outline', textKey: 'notifications', route: routes.notifications },
] as const;

/**
 * The keys here follow the same rule as above, and each must be unique in its list because it is
 * also the React key.
 */
const dataLinks = [
  { icon: 'cloud-upload-outline', textKey: 'backup', route: routes.restore },
  { icon: 'sync', textKey: 'sync', route: routes.syncConflicts },
] as const;

/** Links to the screens of other features. */
export function FeatureLinks({ group }: { group: 'manage' | 'data' }) {
  const profileTexts = useProfileTexts();
  const router = useRouter();
  return (
    <SettingsGroup label={profileTexts[group]}>
      {(group === 'manage' ? managementLinks : dataLinks).map(({ icon, textKey, route }) => (
        <FieldRow
          key={textKey}
          icon={icon}
          title={profileTexts[textKey]}
          meta={profileTexts[`${textKey}Meta`]}
          onPress={() => router.navigate(route)}
        />
      ))}
    </SettingsGroup>
  );
}
