import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { type Namespace, textsOf } from './catalog';

const namespaces = readdirSync(join(__dirname, 'texts')).map(
  (file) => file.replace('.json', '') as Namespace,
);
const placeholders = (text: string) => [...new Set(text.match(/\{\{\w+\}\}/g))].sort();
const blanks = (text: string) => text.replace(/^(\s*).*?(\s*)$/s, '$1|$2');

test.each(namespaces)('%s says the same in both languages', (namespace) => {
  for (const [key, { vi = key, en = '' }] of Object.entries(textsOf(namespace))) {
    expect({ key, en }).not.toEqual({ key, en: '' });
    expect({ key, names: placeholders(en) }).toEqual({ key, names: placeholders(vi) });
    // Some texts follow directly on another sentence.
    expect({ key, blanks: blanks(en) }).toEqual({ key, blanks: blanks(vi) });
    // A key typed on another keyboard may look alike and never be found.
    expect(`${key}${vi}${en}`).toBe(`${key}${vi}${en}`.normalize('NFC'));
  }
});
