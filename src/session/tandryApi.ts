import { readPublicConfig } from '@/src/config/publicConfig';
import { TandryApiClient } from './apiClient';
import { instrumentedFetch } from './telemetry';

const config = readPublicConfig();

/** The client for the REST API. Null if this build has no server. */
export const tandryApi = config && new TandryApiClient(config.apiUrl, { fetch: instrumentedFetch });
