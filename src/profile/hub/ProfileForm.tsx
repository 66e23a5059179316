import { useEffect, useRef, useState } from 'react';
import { type ScrollView, StyleSheet, View } from 'react-native';
import { TandryScreen } from '@/src/design/TandryScreen';
import { useSingleAction } from '@/src/design/useSingleAction';
import type { Profile } from '@/src/ledger/records';
import { useAuth } from '@/src/session/useAuth';
import { DeviceOnlyCard } from './DeviceOnlyCard';
import { Doors } from './FeatureLinks';
import { LanguageSheet } from './LanguageSheet';
import { ProfileEditSheet } from './ProfileEditSheet';
import { ProfileFooter } from './ProfileFooter';
import { ProfileHeader } from './ProfileHeader';
import { ProfileSettings } from './ProfileSettings';
import { SignOutSheet } from './SignOutSheet';
import { isGoodNews, StatusLine } from './StatusLine';
import { useHiddenBalance } from './useHiddenBalance';
import { useProfileEdit } from './useProfileEdit';
import { useSignOut } from './useSignOut';

/** Everything around a person's finances. What an action has to say stands on one line, whoever says it. */
export function ProfileForm({ profile }: { profile: Profile }) {
  const { localMode } = useAuth();
  const [status, setStatus] = useState<string | null>(null);
  const [sheet, setSheet] = useState<'edit' | 'language' | null>(null);
  const closeSheet = () => setSheet(null);
  const action = useSingleAction();
  const hiding = useHiddenBalance(profile.hideBalance, setStatus);
  const edit = useProfileEdit(profile, { action, setStatus, onSaved: closeSheet });
  const leaving = useSignOut(action, setStatus);
  const busy = action.busy !== null;

  const page = useRef<ScrollView>(null);
  useEffect(() => {
    // Bad news must not stand further down than the eye is.
    if (status && !isGoodNews(status) && !sheet) page.current?.scrollToEnd();
  }, [status, sheet]);

  return (
    <>
      <TandryScreen ref={page}>
        <View style={styles.column}>
          <ProfileHeader
            name={profile.displayName}
            onPress={() => {
              setStatus(null);
              setSheet('edit');
            }}
          />
          {localMode ? <DeviceOnlyCard /> : null}
          <Doors group="manage" />
          <ProfileSettings
            hiding={hiding}
            busy={busy}
            onLanguage={() => setSheet('language')}
            setStatus={setStatus}
          />
          <Doors group="data" />
          <StatusLine status={status} />
          <ProfileFooter busy={busy} onLeave={leaving.confirmSignOut} />
        </View>
      </TandryScreen>
      <ProfileEditSheet
        visible={sheet === 'edit'}
        savedName={profile.displayName}
        edit={edit}
        busy={busy}
        status={status}
        onClose={closeSheet}
      />
      <LanguageSheet visible={sheet === 'language'} onClose={closeSheet} />
      <SignOutSheet {...leaving} busy={busy} />
    </>
  );
}

const styles = StyleSheet.create({ column: { gap: 20, paddingTop: 8 } });
