/** Settings of the server. Tests can change them while it runs. */
export interface Settings {
  /** How long an access token is valid. */
  accessTokenSeconds: number;
  /** To delete their account, users must have signed in within this time. */
  recentSignInSeconds: number;
  /** How users can receive a verification code. */
  verificationChannels: { email: boolean; sms: boolean };
  /** How many SMS can still be sent today. */
  remainingSmsCount: number;
  /** What the AI reads from a photo of a receipt. Null means that the AI is not available. */
  receiptReading: object | null;
  forecast: { enabled: boolean; scenario: boolean; minHistoryDays: number; lookbackMonths: number };
  /**
   * The AI explanation in the learning section, and how long it takes. If `statementIds` is empty, the explanation
   * fails.
   */
  learningExplanation: { durationMs: number; statementIds: string[] };
  announcements: object[];
  maintenance: { active: boolean; notice: string };
  releasePolicy: { latestVersionCode: number | null; minSupportedVersionCode: number | null };
  /** The description of the latest app release on the website, or null if there is none. */
  release: object | null;
  /** App updates that the website offers, by file name. */
  downloads: Record<string, Uint8Array>;
}

export const createDefaultSettings = (): Settings => ({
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
