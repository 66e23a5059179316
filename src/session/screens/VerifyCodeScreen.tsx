import { Redirect, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { routes } from '@/src/design/routes';
import { phoneFlow } from '../phoneFlows';
import { VerifyCode } from './VerifyCode';

export function VerifyCodeScreen() {
  const params = useLocalSearchParams<{ channel?: string; destination?: string; purpose?: string }>();
  const purpose = params.purpose === 'reset' ? 'reset' : 'signup';
  const channel = params.channel === 'phone' ? 'phone' : 'email';
  // A proof by SMS doesn't outlive the app: after a restart it begins again with the number.
  const [begun] = useState(channel === 'email' || phoneFlow(purpose).snapshot().step !== 'idle');
  return params.destination && begun ? (
    <VerifyCode channel={channel} purpose={purpose} destination={params.destination} />
  ) : (
    <Redirect href={purpose === 'reset' ? routes.forgotPassword : routes.register} />
  );
}
