import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { getTexts, type Namespace } from './catalog';

const namespaces = readdirSync(join(__dirname, 'texts')).map(
  (file) => file.replace('.json', '') as Namespace,
);
const placeholders = (text: string) => [...new Set(text.match(/\{\{\w+\}\}/g))].sort();
const surroundingSpaces = (text: string) => text.replace(/^(\s*).*?(\s*)$/s, '$1|$2');

test.each(namespaces)(
  'all texts in "%s" have an English translation with the same placeholders',
  (namespace) => {
    for (const [key, { vi = key, en = '' }] of Object.entries(getTexts(namespace))) {
      expect({ key, en }).not.toEqual({ key, en: '' });
      expect({ key, names: placeholders(en) }).toEqual({ key, names: placeholders(vi) });
      // Some texts are joined with others, so they need the same spaces at the start and end.
      expect({ key, blanks: surroundingSpaces(en) }).toEqual({ key, blanks: surroundingSpaces(vi) });
      // The same letter can have several Unicode forms, but all texts must use the same form.
      expect(`${key}${vi}${en}`).toBe(`${key}${vi}${en}`.normalize('NFC'));
    }
  },
);
