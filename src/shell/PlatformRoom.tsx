import { Text } from 'react-native';
import * as database from '@/src/platform/database';
import * as files from '@/src/platform/files';
import * as http from '@/src/platform/http';
import * as sealing from '@/src/platform/sealing';
import * as secrets from '@/src/platform/secrets';

/** Puts the platform's modules at the hands of a developer's console and of the journeys. */
export function PlatformRoom() {
  Object.assign(globalThis, { platform: { database, files, http, sealing, secrets } });
  return <Text>globalThis.platform</Text>;
}
