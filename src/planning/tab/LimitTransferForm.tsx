import { useState } from 'react';
import { View } from 'react-native';
import { PrimaryAction } from '@/src/design/actionButtons';
import { EmptyState } from '@/src/design/EmptyState';
import { FieldLabel, SectionTitle, Surface } from '@/src/design/Surface';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { useTranslation } from '@/src/i18n/translator';
import { ChoiceField } from '@/src/management/ChoiceField';
import { parsePaymentAmount } from '@/src/management/paymentForm';
import { useAuth } from '@/src/session/useAuth';
import type { Pocket } from '../budgets/useBudgetUsage';
import type { MonthPlanning } from '../plan/monthPlan';
import { PlanningMessage } from './PlanningMessage';
import type { PlanningSteps } from './usePlanningActions';

interface LimitTransferProps {
  planning: MonthPlanning;
  pockets: Pocket[];
  money: (amount: number) => string;
  steps: PlanningSteps;
}

/** Takes from one pocket what another one needs this month. */
export function LimitTransfer({ planning, pockets, money, steps }: LimitTransferProps) {
  const { t } = useTranslation('planning');
  const { localMode } = useAuth();
  const [source, setSource] = useState<string | null>(null);
  const [destination, setDestination] = useState<string | null>(null);
  const [amount, setAmount] = useState('');
  const { plan } = planning;
  const busy = steps.busy !== null;

  const move = async () => {
    // A chosen pocket may have been archived since.
    const [from, to] = [source, destination].map(
      (id) => pockets.find(({ budget }) => budget.id === id)?.budget.id,
    );
    const value = parsePaymentAmount(amount);
    if (!from || !to || from === to || !value) return 'invalidTransfer';
    await planning.transfer({ sourceBudgetId: from, destinationBudgetId: to, amount: value });
    setAmount('');
    return localMode ? 'deviceTransferSaved' : 'transferSaved';
  };

  return (
    <View>
      <SectionTitle title={t('transfer')} />
      {pockets.length < 2 ? (
        <EmptyState title={t('needBudgets')} description={t('needBudgetsHelp')} />
      ) : (
        <Surface>
          <ChoiceField
            label={t('fromBudget')}
            options={pockets.map(({ budget: { id, name }, limit }) => ({
              id,
              name: `${name} · ${money(limit)}`,
            }))}
            chosen={source}
            onChoose={setSource}
            disabled={busy}
          />
          <ChoiceField
            label={t('toBudget')}
            options={pockets.map(({ budget }) => budget)}
            chosen={destination}
            onChoose={setDestination}
            disabled={busy}
          />
          <FieldLabel>{t('transferAmount')}</FieldLabel>
          <TandryTextInput
            money
            value={amount}
            onChangeText={setAmount}
            keyboardType="number-pad"
            editable={!busy}
            accessibilityLabel={t('transferAmountLabel')}
          />
          <PlanningMessage text={steps.endingIn('transfer')} />
          <PrimaryAction
            label={t('transfer')}
            busy={steps.busy === 'transfer'}
            disabled={busy || !plan || plan.close !== null}
            onPress={() => steps.take('transfer', move, 'transferFailed')}
          />
        </Surface>
      )}
    </View>
  );
}
