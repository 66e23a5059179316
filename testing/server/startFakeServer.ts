import type { RequestListener } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo, Socket } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import type { GuestFinance } from '@/src/ledger/guestFinance';
import { getCertificate } from './certificate';
import { FaultInjector, type FaultRule } from './faults';
import { Feed, type FeedState } from './feed';
import { fillAccount } from './fillAccount';
import { allowAllOrigins, breakConnection, handleRequest, isServerPath } from './handleRequest';
import { createDefaultSettings } from './settings';
import { signToken } from './signedTokens';
import { openTables, type Rows, type TableName, type Tables } from './tables';
import { trustCertificate } from './trustCertificate';
import { addUser, findUser, hashPassword, startSession } from './users';

export type FakeServer = Awaited<ReturnType<typeof startFakeServer>>;

interface ServerOptions {
  /** The port of the server. By default, any free port. */
  port?: number;
  /** The file in which all data is saved. Without a file, the data is lost when the server stops. */
  file?: string;
  /** Data that is shared with another fake server. */
  tables?: Tables;
  /** Serves the app at all paths that the server doesn't use. */
  app?: RequestListener;
  /** Receives each verification code, because the fake server sends no emails or SMS. */
  onCode?(to: string, code: string): void;
}

/** Starts a server that behaves like TanDry's own, for development and tests. */
export async function startFakeServer({
  port = 0,
  file,
  tables: sharedTables,
  app,
  onCode,
}: ServerOptions = {}) {
  const { tables, close } = sharedTables ? { tables: sharedTables, close() {} } : openTables(file);
  const settings = createDefaultSettings();
  const faults = new FaultInjector();
  const feed = new Feed(tables);
  const sentCodes: { to: string; code: string }[] = [];
  const deliverCode = (to: string, code: string) => {
    sentCodes.push({ to, code });
    onCode?.(to, code);
  };
  const sockets: Socket[] = [];
  let requestCount = 0;
  let isOnline = true;

  const certificate = getCertificate();
  const server = createServer({ key: certificate, cert: certificate }, (request, response) => {
    const { method, url = '/' } = request;
    const path = new URL(url, 'https://server').pathname;
    allowAllOrigins(request, response);
    if (!isServerPath(path) && app) app(request, response);
    else if (!isOnline) breakConnection(request);
    else if (method === 'OPTIONS') response.writeHead(204).end();
    else {
      requestCount += 1;
      const fault = faults.nextFault(`${method} ${path}`);
      if (fault === 'drop-feed') feed.disconnectAll();
      handleRequest(request, response, { tables, settings, deliverCode }, fault).catch(() =>
        request.socket.destroy(),
      );
    }
  });
  server.on('connection', (socket: Socket) => sockets.push(socket));
  server.on('upgrade', (request, socket: Socket, head) => {
    if (isOnline) feed.connect(request, socket, head);
    else socket.destroy();
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, 'localhost', resolve);
  });
  trustCertificate(certificate);
  const address = `https://localhost:${(server.address() as AddressInfo).port}`;

  return {
    address,
    settings,
    tables,

    /** The environment variables for an app that uses this server. */
    appEnvironment: {
      EXPO_PUBLIC_API_URL: address,
      EXPO_PUBLIC_SUPABASE_URL: address,
      EXPO_PUBLIC_SUPABASE_PUBLISHABLE_KEY: 'test-key',
      EXPO_PUBLIC_SITE_URL: address,
    },

    /** Adds an account. If `onboarded` is false, it is a new account without a profile. */
    addAccount({
      email = `account-${tables.all('people').length + 1}@tandry.test`,
      password = 'Xoai-Cat-2026!',
      onboarded = true,
      profile = {},
      ...fields
    }: {
      email?: string;
      password?: string;
      onboarded?: boolean;
      profile?: Partial<Rows['profiles']>;
      phone?: string;
      staff?: boolean;
    } = {}) {
      return tables.atomically(() => {
        const { id } = addUser(tables, { email, ...fields, password: hashPassword(password) });
        const preferences = tables.get('user_preferences', id)!;
        tables.put('user_preferences', { ...preferences, onboardingCompleted: onboarded });
        tables.put('profiles', { ...tables.get('profiles', id)!, ...profile });
        return { id, email, password };
      });
    },

    findAccount: (address: string): { id: string } | undefined =>
      findUser(tables, address.startsWith('+') ? 'phone' : 'email', address),

    /** Adds records to an account, for example those of `aFinanceDocument()`. */
    fill: (account: { id: string }, document: Partial<GuestFinance>) =>
      tables.atomically(() => fillAccount(tables, account.id, document)),

    /** Signs in to an account and returns the session. */
    signIn: (account: { id: string }) =>
      tables.atomically(() => startSession({ tables, settings }, tables.get('people', account.id)!)),

    /** Returns a token for a user who signs in with Google. */
    googleToken: (email: string) => signToken(tables.secret, { for: 'google', email }, 3600),

    /** Returns all rows of a table that belong to an account, including archived ones. */
    stored: <Name extends TableName>(table: Name, account: { id: string }): Rows[Name][] =>
      tables.all(table).filter((row) => 'userId' in row && row.userId === account.id),

    /** Waits for a verification code and returns it. */
    async codeFor(to: string): Promise<string> {
      for (let tryCount = 0; tryCount < 200; tryCount += 1) {
        const sentCode = sentCodes.findLast((code) => code.to === to);
        if (sentCode) {
          sentCodes.splice(0, sentCodes.length, ...sentCodes.filter((code) => code.to !== to));
          return sentCode.code;
        }
        await pause(50);
      }
      throw new Error(`No code was sent to ${to}.`);
    },

    /** Returns how many phones of the account are connected to the realtime feed. */
    countFeedSubscribers: (account: { id: string }) => feed.countSubscribers(account.id),

    /** Returns the number of requests and bytes. */
    traffic: () => ({
      requestCount,
      bytes: sockets.reduce((sum, { bytesRead, bytesWritten }) => sum + bytesRead + bytesWritten, 0),
    }),

    /** Makes requests fail. Returns a function that ends this. */
    injectFault: (rule: FaultRule) => faults.addRule(rule),
    clearFaults: () => faults.clear(),
    dropFeedConnections: () => feed.disconnectAll(),
    setFeedState: (state: FeedState) => feed.setState(state),

    /** Makes the server unreachable. The app itself can still be loaded. */
    goOffline() {
      isOnline = false;
      feed.disconnectAll();
    },
    goOnline() {
      isOnline = true;
    },

    async stop() {
      feed.disconnectAll();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      close();
    },
  };
}
