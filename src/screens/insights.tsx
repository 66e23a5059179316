export { InsightsScreen as default } from '@/src/shell/insights/InsightsScreen';
