export { BudgetsScreen as default } from '@/src/planning/budgets/BudgetsScreen';
