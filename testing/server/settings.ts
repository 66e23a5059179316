/** Settings of the fake server. Tests can change them at any time. */
export interface ServerSettings {
  /** How long an access token is valid. */
  accessTokenSeconds: number;
  /** Users who signed in longer ago than this can't delete their account. */
  recentSignInSeconds: number;
  /** How users can receive a verification code. */
  verificationChannels: { email: boolean; sms: boolean };
  /** How many SMS can still be sent today. */
  remainingSmsCount: number;
  /** The values that the AI reads from a receipt. Null means that the AI is not available. */
  receiptReading: object | null;
  forecast: { enabled: boolean; scenario: boolean; minHistoryDays: number; lookbackMonths: number };
  /** The AI explanation for a lesson, and how long the AI needs for it. */
  learningExplanation: { durationMs: number; statementIds: string[] };
  announcements: object[];
  maintenance: { active: boolean; notice: string };
  releasePolicy: { latestVersionCode: number | null; minSupportedVersionCode: number | null };
  /** The latest app version on the website, or null if there is none. */
  release: object | null;
  /** App updates that the website offers, by file name. */
  downloads: Record<string, Uint8Array>;
}

export const createDefaultSettings = (): ServerSettings => ({
  accessTokenSeconds: 3600,
  recentSignInSeconds: 300,
  verificationChannels: { email: true, sms: true },
  remainingSmsCount: Number.POSITIVE_INFINITY,
  receiptReading: null,
  forecast: { enabled: true, scenario: true, minHistoryDays: 14, lookbackMonths: 3 },
  learningExplanation: { durationMs: 3000, statementIds: ['timing', 'buffer'] },
  announcements: [],
  maintenance: { active: false, notice: '' },
  releasePolicy: { latestVersionCode: null, minSupportedVersionCode: null },
  release: null,
  downloads: {},
});
