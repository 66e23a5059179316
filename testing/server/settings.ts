/** What the server's people can switch; tests change it while the server runs. */
export interface Settings {
  /** How long an access token opens doors. */
  sessionSeconds: number;
  /** How fresh a sign-in must be to delete the account. */
  deletionSeconds: number;
  /** The roads by which people may sign up and reset their password. */
  channels: { email: boolean; sms: boolean };
  /** How many SMS can still be sent today. */
  smsLeft: number;
  /** What the AI reads in a receipt; null: its provider cannot be reached. */
  receiptReading: object | null;
  forecast: { enabled: boolean; scenario: boolean; minHistoryDays: number; lookbackMonths: number };
  /** What the AI says about the learning room's example, and after how long; nothing: it fails. */
  learningExplanation: { afterMs: number; statementIds: string[] };
  announcements: object[];
  maintenance: { active: boolean; notice: string };
  releasePolicy: { latestVersionCode: number | null; minSupportedVersionCode: number | null };
  /** The release manifest of the web site; null: there is none. */
  release: object | null;
  /** Update packages of the web site, by file name. */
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
