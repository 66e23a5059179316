/** Settings of the server. Tests can change them while it runs. */
export interface Settings {
  /** How long an access token is valid. */
  sessionSeconds: number;
  /** To delete the account, the user must have signed in within this time. */
  deletionSeconds: number;
  /** How users can verify a new account or a password reset. */
  channels: { email: boolean; sms: boolean };
  /** The number of SMS that can still be sent today. */
  smsLeft: number;
  /** What the AI reads from a receipt. Null means that the AI is not available. */
  receiptReading: object | null;
  forecast: { enabled: boolean; scenario: boolean; minHistoryDays: number; lookbackMonths: number };
  /**
   * The explanation that the AI gives in the learning section, and how long it takes. Without statements, the job
   * fails.
   */
  learningExplanation: { afterMs: number; statementIds: string[] };
  announcements: object[];
  maintenance: { active: boolean; notice: string };
  releasePolicy: { latestVersionCode: number | null; minSupportedVersionCode: number | null };
  /** The release manifest on the website. Null means that there is none. */
  release: object | null;
  /** Update packages on the website, by file name. */
  downloads: Record<string, Uint8Array>;
}

export const defaultSettings = (): Settings => ({
  sessionSeconds: 3600,
  deletionSeconds: 300,
  channels: { email: true, sms: true },
  smsLeft: Number.POSITIVE_INFINITY,
  receiptReading: null,
  forecast: { enabled: true, scenario: true, minHistoryDays: 14, lookbackMonths: 3 },
  learningExplanation: { afterMs: 3000, statementIds: ['timing', 'buffer'] },
  announcements: [],
  maintenance: { active: false, notice: '' },
  releasePolicy: { latestVersionCode: null, minSupportedVersionCode: null },
  release: null,
  downloads: {},
});
