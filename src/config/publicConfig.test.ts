import { readPublicConfig } from './publicConfig';

const settings = (apiUrl: string, supabaseUrl: string, key: string) => {
  process.env.EXPO_PUBLIC_API_URL = apiUrl;
  process.env.EXPO_PUBLIC_SUPABASE_URL = supabaseUrl;
  process.env.EXPO_PUBLIC_SUPABASE_PUBLISHABLE_KEY = key;
  return readPublicConfig();
};

test.each([
  ['an address without https', 'http://backend.test', 'key'],
  ['no key', 'https://backend.test', ' '],
  ['an example address that nobody replaced', 'https://Your-Project.backend.test', 'key'],
  ['an example key that nobody replaced', 'https://backend.test', 'REPLACE_ME'],
])('%s means no server at all', (_, supabaseUrl, key) => {
  expect(settings('https://api.test', supabaseUrl, key)).toBeNull();
});

test('a complete configuration, without stray spaces', () => {
  expect(settings(' https://api.test ', 'https://backend.test', ' key\n')).toEqual({
    apiUrl: 'https://api.test',
    supabaseUrl: 'https://backend.test',
    supabasePublishableKey: 'key',
  });
  expect(settings(' ', 'https://backend.test', 'key')?.apiUrl).toMatch(/^http:.*:8080$/);
});
