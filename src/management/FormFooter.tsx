import { StyleSheet } from 'react-native';
import { DangerAction, PrimaryAction } from '@/src/design/actionButtons';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import type { Saving } from './useFormSave';

interface FormFootProps {
  saving: Pick<Saving, 'busy' | 'error'>;
  /** The texts of the screen, which has its own sentence for each error. */
  t: (key: string) => string;
  save: { label: string; onPress: () => void };
  /** Archives or deletes the record. */
  remove?: { label: string; onPress: () => void };
}

/** What ends every form: what went wrong, and what can be done. */
export function FormFoot({ saving: { busy, error }, t, save, remove }: FormFootProps) {
  return (
    <>
      {error ? <FormError>{t(error)}</FormError> : null}
      <PrimaryAction {...save} busy={busy === 'write'} disabled={busy !== null} />
      {remove ? <DangerAction {...remove} disabled={busy !== null} /> : null}
    </>
  );
}

export function FormError({ children }: { children: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TandryText accessibilityRole="alert" accessibilityLiveRegion="polite" style={styles.error}>
      {children}
    </TandryText>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({ error: { marginTop: 12, color: colors.danger, fontSize: 13, fontWeight: '700' } });
