import { readPublicConfig } from '@/src/config/publicConfig';
import { TandryApiClient } from './apiClient';
import { instrumentedFetch } from './telemetry';

const config = readPublicConfig();

/** The app's client of the REST API; null in a build that names no server. */
export const tandryApi = config && new TandryApiClient(config.apiUrl, { fetch: instrumentedFetch });
