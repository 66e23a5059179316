import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { routes } from '@/src/design/routes';
import { Surface } from '@/src/design/Surface';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TandryText } from '@/src/design/TandryText';
import { TopAppBar } from '@/src/design/TopAppBar';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { requireOwner } from '@/src/session/requireOwner';
import { useBills } from '@/src/sync/BillsProvider';
import { FormFooter } from '../FormFooter';
import { initialBillDueDate, type PaymentForm, parseBillForm } from '../paymentForm';
import { useFormSave } from '../useFormSave';
import { BillFields } from './BillFields';

export const NewBillScreen = requireOwner(function NewBillScreen() {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('bills');
  const { create } = useBills();
  const formSave = useFormSave(routes.bills);
  const [form, setForm] = useState<PaymentForm>(() => ({
    title: '',
    amount: '',
    dueDate: initialBillDueDate(),
  }));

  const createBill = () => {
    const parsedForm = parseBillForm(form);
    if ('error' in parsedForm) formSave.setError(parsedForm.error);
    else void formSave.save(() => create(parsedForm.value), 'createFailed');
  };

  return (
    <TandryScreen>
      <TopAppBar
        title={t('add')}
        subtitle={t('createSubtitle')}
        illustration="home"
        backDisabled={formSave.busy !== null}
      />
      <View style={styles.column}>
        <Surface peach style={styles.tip}>
          <AppIcon name="clock-outline" size={20} color={colors.mauve} />
          <TandryText style={styles.tipText}>{t('tip')}</TandryText>
        </Surface>
        <Surface>
          <BillFields
            autoFocus
            form={form}
            onChange={(fields) => setForm((previous) => ({ ...previous, ...fields }))}
          />
          <FormFooter formSave={formSave} t={t} saveButton={{ label: t('create'), onPress: createBill }} />
        </Surface>
      </View>
    </TandryScreen>
  );
});

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    column: { gap: 16 },
    tip: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    tipText: { ...figmaType.bodySmall, flex: 1, color: colors.text },
  });
