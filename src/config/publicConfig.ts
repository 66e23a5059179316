export interface PublicConfig {
  /** Base URL of the REST API. */
  apiUrl: string;
  supabaseUrl: string;
  supabasePublishableKey: string;
}

/** The address of the development machine in the Android emulator. */
const DEVELOPMENT_API_URL = 'http://10.0.2.2:8080';

/** Returns the server URLs of this build. Null means that the app works without servers. */
export function readPublicConfig(): PublicConfig | null {
  // Don't shorten `process.env.NAME`, because the build replaces this text with its value.
  const apiUrl = process.env.EXPO_PUBLIC_API_URL?.trim() || DEVELOPMENT_API_URL;
  const supabaseUrl = process.env.EXPO_PUBLIC_SUPABASE_URL?.trim() ?? '';
  const supabasePublishableKey = process.env.EXPO_PUBLIC_SUPABASE_PUBLISHABLE_KEY?.trim() ?? '';

  const hasSupabaseSettings = supabaseUrl.startsWith('https://') && supabasePublishableKey !== '';
  const hasPlaceholderValue = /replace_me|your-project/i.test(`${supabaseUrl} ${supabasePublishableKey}`);
  return hasSupabaseSettings && !hasPlaceholderValue ? { apiUrl, supabaseUrl, supabasePublishableKey } : null;
}

/** The client id for "Sign in with Google". If it is empty, users sign in to Google in the browser. */
export const getGoogleWebClientId = () => process.env.EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID?.trim() ?? '';
