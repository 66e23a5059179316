export interface PublicConfig {
  /** Base of the REST API. */
  apiUrl: string;
  supabaseUrl: string;
  supabasePublishableKey: string;
}

/** The development machine, as the Android emulator sees it. */
const DEVELOPMENT_API_URL = 'http://10.0.2.2:8080';

/** The servers that this build talks to, or null when it names none: then the app lives on the device alone. */
export function readPublicConfig(): PublicConfig | null {
  // Spelled out, because the build replaces these very expressions by their values.
  const apiUrl = process.env.EXPO_PUBLIC_API_URL?.trim() || DEVELOPMENT_API_URL;
  const supabaseUrl = process.env.EXPO_PUBLIC_SUPABASE_URL?.trim() ?? '';
  const supabasePublishableKey = process.env.EXPO_PUBLIC_SUPABASE_PUBLISHABLE_KEY?.trim() ?? '';

  const complete = supabaseUrl.startsWith('https://') && supabasePublishableKey !== '';
  const untouchedExample = /replace_me|your-project/i.test(`${supabaseUrl} ${supabasePublishableKey}`);
  return complete && !untouchedExample ? { apiUrl, supabaseUrl, supabasePublishableKey } : null;
}

/** Names this app to Google's sign-in on the phone; empty: Google signs people in through the browser. */
export const googleWebClientId = () => process.env.EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID?.trim() ?? '';
