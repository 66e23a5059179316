// Only compiled. The types of the phone's modules are those that the whole app is checked against: the browser's
// versions must have the same, the test versions at least those.
import type * as phoneDatabase from '@/src/platform/database';
import type * as browserDatabase from '@/src/platform/database.web';
import type * as phoneFiles from '@/src/platform/files';
import type * as browserFiles from '@/src/platform/files.web';
import type * as phoneSealing from '@/src/platform/sealing';
import type * as browserSealing from '@/src/platform/sealing.web';
import type * as phoneSecrets from '@/src/platform/secrets';
import type * as browserSecrets from '@/src/platform/secrets.web';
import type * as testDatabase from './platform/database';
import type * as testFiles from './platform/files';
import type * as testSealing from './platform/sealing';
import type * as testSecrets from './platform/secrets';

type Twins<Phone, Browser extends Phone, _Test extends Phone> = Phone extends Browser ? true : never;

export const twins: [
  Twins<typeof phoneDatabase, typeof browserDatabase, typeof testDatabase>,
  Twins<typeof phoneFiles, typeof browserFiles, typeof testFiles>,
  Twins<typeof phoneSealing, typeof browserSealing, typeof testSealing>,
  Twins<typeof phoneSecrets, typeof browserSecrets, typeof testSecrets>,
] = [true, true, true, true];
