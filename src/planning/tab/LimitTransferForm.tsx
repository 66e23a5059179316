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
import type { BudgetWithUsage } from '../budgets/useBudgetUsage';
import type { EditableMonthPlan } from '../plan/monthPlan';
import { PlanningMessage } from './PlanningMessage';
import type { PlanningActions } from './usePlanningActions';

interface LimitTransferFormProps {
  monthPlan: EditableMonthPlan;
  budgets: BudgetWithUsage[];
  formatAmount: (amount: number) => string;
  actions: PlanningActions;
}

/** Moves a part of one budget's limit to another budget, for this month. */
export function LimitTransferForm({ monthPlan, budgets, formatAmount, actions }: LimitTransferFormProps) {
  const { t } = useTranslation('planning');
  const { localMode } = useAuth();
  const [source, setSource] = useState<string | null>(null);
  const [destination, setDestination] = useState<string | null>(null);
  const [amount, setAmount] = useState('');
  const { plan } = monthPlan;
  const busy = actions.busy !== null;

  const transferLimit = async () => {
    // A selected budget may no longer be active.
    const [sourceId, destinationId] = [source, destination].map(
      (id) => budgets.find(({ budget }) => budget.id === id)?.budget.id,
    );
    const parsedAmount = parsePaymentAmount(amount);
    if (!sourceId || !destinationId || sourceId === destinationId || !parsedAmount) return 'invalidTransfer';
    await monthPlan.transferLimit({
      sourceBudgetId: sourceId,
      destinationBudgetId: destinationId,
      amount: parsedAmount,
    });
    setAmount('');
    return localMode ? 'deviceTransferSaved' : 'transferSaved';
  };

  return (
    <View>
      <SectionTitle title={t('transfer')} />
      {budgets.length < 2 ? (
        <EmptyState title={t('needBudgets')} description={t('needBudgetsHelp')} />
      ) : (
        <Surface>
          <ChoiceField
            label={t('fromBudget')}
            options={budgets.map(({ budget: { id, name }, limit }) => ({
              id,
              name: `${name} · ${formatAmount(limit)}`,
            }))}
            selectedId={source}
            onChoose={setSource}
            disabled={busy}
          />
          <ChoiceField
            label={t('toBudget')}
            options={budgets.map(({ budget }) => budget)}
            selectedId={destination}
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
          <PlanningMessage messageKey={actions.messageKeyFor('transfer')} />
          <PrimaryAction
            label={t('transfer')}
            busy={actions.busy === 'transfer'}
            disabled={busy || !plan || plan.close !== null}
            onPress={() => actions.run('transfer', transferLimit, 'transferFailed')}
          />
        </Surface>
      )}
    </View>
  );
}
