import { Redirect, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { routes } from '@/src/design/routes';
import { phoneFlow } from '../phoneFlows';
import { VerifyCode } from './VerifyCode';

export function VerifyCodeScreen() {
  const params = useLocalSearchParams<{ channel?: string; destination?: string; purpose?: string }>();
  const purpose = params.purpose === 'reset' ? 'reset' : 'signup';
  const channel = params.channel === 'phone' ? 'phone' : 'email';
  // After a restart of the app, the user must enter the phone number again.
  const [hasStarted] = useState(channel === 'email' || phoneFlow(purpose).snapshot().step !== 'idle');
  return params.destination && hasStarted ? (
    <VerifyCode channel={channel} purpose={purpose} destination={params.destination} />
  ) : (
    <Redirect href={purpose === 'reset' ? routes.forgotPassword : routes.register} />
  );
}
