import type { RequestListener } from 'node:http';
import { createServer } from 'node:https';
import type { AddressInfo, Socket } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import type { GuestFinance } from '@/src/ledger/guestFinance';
import { certificate } from './certificate';
import { type Misbehaviour, Troubles } from './faults';
import { Feed, type FeedState } from './feed';
import { fillAccount } from './fillAccount';
import { allowOrigins, answer, breakOff, isOwnPath } from './handleRequest';
import { defaultSettings } from './settings';
import { signToken } from './signedTokens';
import { openTables, type Rows, type TableName, type Tables } from './tables';
import { trustCertificate } from './trustCertificate';
import { addPerson, findPerson, hashPassword, startSession } from './users';

export type FakeServer = Awaited<ReturnType<typeof startFakeServer>>;

interface Options {
  /** Any free one, if none is given. */
  port?: number;
  /** Keeps all that is stored, for the next start. Without it everything is forgotten. */
  file?: string;
  /** Another one's: both know the same then, but each has a line and troubles of its own. */
  tables?: Tables;
  /** Answers for all paths that are not the server's. */
  app?: RequestListener;
  /** Hears of every code that goes out. */
  onCode?(to: string, code: string): void;
}

/** A server that behaves as TanDry's own does, for building and testing. */
export async function startFakeServer({ port = 0, file, tables: shared, app, onCode }: Options = {}) {
  const { tables, close } = shared ? { tables: shared, close() {} } : openTables(file);
  const settings = defaultSettings();
  const troubles = new Troubles();
  const feed = new Feed(tables);
  const codes: { to: string; code: string }[] = [];
  const send = (to: string, code: string) => {
    codes.push({ to, code });
    onCode?.(to, code);
  };
  const lines: Socket[] = [];
  let requests = 0;
  let reachable = true;

  const pem = certificate();
  const server = createServer({ key: pem, cert: pem }, (request, response) => {
    const { method, url = '/' } = request;
    const path = new URL(url, 'https://server').pathname;
    allowOrigins(request, response);
    if (!isOwnPath(path) && app) app(request, response);
    else if (!reachable) breakOff(request);
    else if (method === 'OPTIONS') response.writeHead(204).end();
    else {
      requests += 1;
      const trouble = troubles.next(`${method} ${path}`);
      if (trouble === 'drop-feed') feed.drop();
      answer(request, response, { tables, settings, send }, trouble).catch(() => request.socket.destroy());
    }
  });
  server.on('connection', (line: Socket) => lines.push(line));
  server.on('upgrade', (request, stream: Socket, head) => {
    if (reachable) feed.connect(request, stream, head);
    else stream.destroy();
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(port, 'localhost', resolve);
  });
  trustCertificate(pem);
  const address = `https://localhost:${(server.address() as AddressInfo).port}`;

  return {
    address,
    settings,
    tables,

    /** What a build of the app that talks to this server has in its environment. */
    appSettings: {
      EXPO_PUBLIC_API_URL: address,
      EXPO_PUBLIC_SUPABASE_URL: address,
      EXPO_PUBLIC_SUPABASE_PUBLISHABLE_KEY: 'stand-in',
      EXPO_PUBLIC_SITE_URL: address,
    },

    /** An account that can sign in with this password; `onboarded: false` for one that was just made. */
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
        const { id } = addPerson(tables, { email, ...fields, password: hashPassword(password) });
        const preferences = tables.get('user_preferences', id)!;
        tables.put('user_preferences', { ...preferences, onboardingCompleted: onboarded });
        tables.put('profiles', { ...tables.get('profiles', id)!, ...profile });
        return { id, email, password };
      });
    },

    findAccount: (address: string): { id: string } | undefined =>
      findPerson(tables, address.startsWith('+') ? 'phone' : 'email', address),

    /** Puts a finance document into an account, such as `aFinanceDocument()` makes. */
    fill: (account: { id: string }, document: Partial<GuestFinance>) =>
      tables.atomically(() => fillAccount(tables, account.id, document)),

    /** A session such as the app holds; its `access_token` opens the REST API. */
    signIn: (account: { id: string }) =>
      tables.atomically(() => startSession({ tables, settings }, tables.get('people', account.id)!)),

    /** What Google's sign-in on a phone gives for an address. */
    googleToken: (email: string) => signToken(tables.secret, { for: 'google', email }, 3600),

    /** Everything in a table that belongs to an account, archived records too. */
    stored: <Name extends TableName>(table: Name, account: { id: string }): Rows[Name][] =>
      tables.all(table).filter((row) => 'userId' in row && row.userId === account.id),

    /** The latest code that went to an address or a number, waiting for it if need be. Each is given once. */
    async codeFor(to: string): Promise<string> {
      for (let tries = 0; tries < 200; tries += 1) {
        const sent = codes.findLast((code) => code.to === to);
        if (sent) {
          codes.splice(0, codes.length, ...codes.filter((code) => code.to !== to));
          return sent.code;
        }
        await pause(50);
      }
      throw new Error(`No code went to ${to}.`);
    },

    /** How many phones of an account hear of changes at this moment. */
    followers: (account: { id: string }) => feed.followers(account.id),

    /** What has gone over the line so far, in both directions, with all that comes along. */
    traffic: () => ({
      requests,
      bytes: lines.reduce((sum, { bytesRead, bytesWritten }) => sum + bytesRead + bytesWritten, 0),
    }),

    /** Makes requests go wrong. Gives the way to end it. */
    misbehave: (behaviour: Misbehaviour) => troubles.plan(behaviour),
    behave: () => troubles.end(),
    dropFeed: () => feed.drop(),
    turnFeed: (state: FeedState) => feed.turn(state),

    /** Nobody reaches the server any more; the files of the app still come. */
    cutOff() {
      reachable = false;
      feed.drop();
    },
    bringBack() {
      reachable = true;
    },

    async stop() {
      feed.drop();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      close();
    },
  };
}
