export { OnboardingScreen as default } from '@/src/profile/onboarding/OnboardingScreen';
