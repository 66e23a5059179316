export { PlanningScreen as default } from '@/src/planning/tab/PlanningScreen';
