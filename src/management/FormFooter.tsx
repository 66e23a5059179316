import { StyleSheet } from 'react-native';
import { DangerAction, PrimaryAction } from '@/src/design/actionButtons';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import type { FormSave } from './useFormSave';

interface FormFooterProps {
  formSave: Pick<FormSave, 'busy' | 'error'>;
  /** Translates the error message. */
  t: (key: string) => string;
  saveButton: { label: string; onPress: () => void };
  /** Archives or deletes the record. */
  removeButton?: { label: string; onPress: () => void };
}

/** The end of a form: the error message and the buttons. */
export function FormFooter({ formSave: { busy, error }, t, saveButton, removeButton }: FormFooterProps) {
  return (
    <>
      {error ? <FormError>{t(error)}</FormError> : null}
      <PrimaryAction {...saveButton} busy={busy === 'write'} disabled={busy !== null} />
      {removeButton ? <DangerAction {...removeButton} disabled={busy !== null} /> : null}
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
