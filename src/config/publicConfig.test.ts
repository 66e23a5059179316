import { readPublicConfig } from './publicConfig';

const readConfigWith = (apiUrl: string, supabaseUrl: string, key: string) => {
  process.env.EXPO_PUBLIC_API_URL = apiUrl;
  process.env.EXPO_PUBLIC_SUPABASE_URL = supabaseUrl;
  process.env.EXPO_PUBLIC_SUPABASE_PUBLISHABLE_KEY = key;
  return readPublicConfig();
};

test.each([
  ['the URL does not use https', 'http://backend.test', 'key'],
  ['the key is missing', 'https://backend.test', ' '],
  ['the URL is still the placeholder', 'https://Your-Project.backend.test', 'key'],
  ['the key is still the placeholder', 'https://backend.test', 'REPLACE_ME'],
])('rejects invalid server settings: %s', (_, supabaseUrl, key) => {
  expect(readConfigWith('https://api.test', supabaseUrl, key)).toBeNull();
});

test('removes extra spaces from the server settings', () => {
  expect(readConfigWith(' https://api.test ', 'https://backend.test', ' key\n')).toEqual({
    apiUrl: 'https://api.test',
    supabaseUrl: 'https://backend.test',
    supabasePublishableKey: 'key',
  });
  expect(readConfigWith(' ', 'https://backend.test', 'key')?.apiUrl).toMatch(/^http:.*:8080$/);
});
