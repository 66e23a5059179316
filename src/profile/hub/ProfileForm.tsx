import { useEffect, useRef, useState } from 'react';
import { type ScrollView, StyleSheet, View } from 'react-native';
import { TandryScreen } from '@/src/design/TandryScreen';
import { useSingleAction } from '@/src/design/useSingleAction';
import type { Profile } from '@/src/ledger/records';
import { useAuth } from '@/src/session/useAuth';
import { DeviceOnlyCard } from './DeviceOnlyCard';
import { FeatureLinks } from './FeatureLinks';
import { LanguageSheet } from './LanguageSheet';
import { ProfileEditSheet } from './ProfileEditSheet';
import { ProfileFooter } from './ProfileFooter';
import { ProfileHeader } from './ProfileHeader';
import { ProfileSettings } from './ProfileSettings';
import { SignOutSheet } from './SignOutSheet';
import { isSuccessStatus, StatusLine } from './StatusLine';
import { useHiddenBalance } from './useHiddenBalance';
import { useProfileEdit } from './useProfileEdit';
import { useSignOut } from './useSignOut';

/** The content of the profile screen. */
export function ProfileForm({ profile }: { profile: Profile }) {
  const { localMode } = useAuth();
  const [status, setStatus] = useState<string | null>(null);
  const [sheet, setSheet] = useState<'edit' | 'language' | null>(null);
  const closeSheet = () => setSheet(null);
  const actionRunner = useSingleAction();
  const hiddenBalanceSetting = useHiddenBalance(profile.hideBalance, setStatus);
  const profileEdit = useProfileEdit(profile, { actionRunner, setStatus, onSaved: closeSheet });
  const signOutDialog = useSignOut(actionRunner, setStatus);
  const busy = actionRunner.busy !== null;

  const scrollView = useRef<ScrollView>(null);
  useEffect(() => {
    // Scrolls to the error message at the end of the page.
    if (status && !isSuccessStatus(status) && !sheet) scrollView.current?.scrollToEnd();
  }, [status, sheet]);

  return (
    <>
      <TandryScreen ref={scrollView}>
        <View style={styles.column}>
          <ProfileHeader
            name={profile.displayName}
            onPress={() => {
              setStatus(null);
              setSheet('edit');
            }}
          />
          {localMode ? <DeviceOnlyCard /> : null}
          <FeatureLinks group="manage" />
          <ProfileSettings
            hiddenBalanceSetting={hiddenBalanceSetting}
            busy={busy}
            onOpenLanguage={() => setSheet('language')}
            setStatus={setStatus}
          />
          <FeatureLinks group="data" />
          <StatusLine status={status} />
          <ProfileFooter busy={busy} onSignOut={signOutDialog.confirmSignOut} />
        </View>
      </TandryScreen>
      <ProfileEditSheet
        visible={sheet === 'edit'}
        savedName={profile.displayName}
        profileEdit={profileEdit}
        busy={busy}
        status={status}
        onClose={closeSheet}
      />
      <LanguageSheet visible={sheet === 'language'} onClose={closeSheet} />
      <SignOutSheet {...signOutDialog} busy={busy} />
    </>
  );
}

const styles = StyleSheet.create({ column: { gap: 20, paddingTop: 8 } });
