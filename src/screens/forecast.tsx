export { ForecastScreen as default } from '@/src/planning/forecast/ForecastScreen';
