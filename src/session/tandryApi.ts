import { readPublicConfig } from '@/src/config/publicConfig';
import { TandryApiClient } from './apiClient';
import { instrumentedFetch } from './telemetry';

const publicConfig = readPublicConfig();

/** The client for the REST API, or null if the app was built without a server. */
export const tandryApi =
  publicConfig && new TandryApiClient(publicConfig.apiUrl, { fetch: instrumentedFetch });
