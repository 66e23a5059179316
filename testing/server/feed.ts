/*
 * Keeps the WebSocket channels that clients have joined and pushes row changes to them. `connect`
 * turns an upgrade request into a WebSocket, whose messages go through `handleMessage`, which
 * adds, updates or removes entries in `channels`. Changes come from the other side:
 * `tables.onChange` leads to `sendChange`, which picks the matching subscriptions of a channel and
 * checks that its token belongs to the owner of the row. `state` decides whether connections and
 * changes get through.
 */
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import type { RowChange, Tables } from './tables';
import { readAccessToken } from './users';

/** A client that wants to receive the changes of a database table. */
interface FeedSubscription {
  id: number;
  event: string;
  schema: string;
  table: string;
  /**
   * Looks like "user_id=eq.7" or "id=eq.7", because `sendChange` compares it with these two fields
   * only. Without a filter, all rows of the table match.
   */
  filter?: string;
}

interface Channel {
  socket: WebSocket;
  topic: string;
  joinReference: string;
  token: unknown;
  subscriptions: FeedSubscription[];
}

type Message = [
  joinReference: string,
  reference: string | null,
  topic: string,
  event: string,
  payload: Record<string, unknown>,
];

/** "silent" means that clients receive no changes. "shut" means that they can't connect. */
export type FeedState = 'open' | 'silent' | 'shut';

/** Simulates Supabase's realtime feed, which tells users about changes to their records. */
export class Feed {
  private readonly server = new WebSocketServer({ noServer: true });
  private channels: Channel[] = [];
  /**
   * Grows across all channels and is not reset by `disconnectAll`, so two subscriptions don't
   * share an id.
   */
  private lastSubscriptionId = 0;
  private state: FeedState = 'open';

  constructor(private readonly tables: Tables) {
    tables.onChange((changes) => {
      // Changes made while the feed is silent are dropped, not queued for later.
      if (this.state !== 'open') return;
      for (const change of changes) for (const channel of this.channels) this.sendChange(channel, change);
    });
  }

  connect(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    if (this.state === 'shut') return void socket.destroy();
    this.server.handleUpgrade(request, socket, head, (socket) => {
      socket.on('message', (text) => this.handleMessage(socket, JSON.parse(String(text))));
      socket.on('close', () => this.removeChannels((channel) => channel.socket === socket));
    });
  }

  /** Returns how many phones of the user are connected to the feed. */
  countSubscribers(userId: string): number {
    return this.channels.filter(({ token }) => readAccessToken(this.tables, token)?.user.id === userId)
      .length;
  }

  /** Closes all connections. The clients reconnect automatically. */
  disconnectAll(): void {
    for (const socket of this.server.clients) socket.terminate();
    // Empties the list at once, because the close events of the sockets arrive later.
    this.channels = [];
  }

  /** Changes the state of the feed. Clients don't notice when it becomes silent. */
  setState(state: FeedState): void {
    this.state = state;
    // Opening the feed also disconnects everyone, so clients that missed changes during the
    // silence have to join again.
    if (state !== 'silent') this.disconnectAll();
  }

  private handleMessage(socket: WebSocket, [joinReference, reference, topic, event, payload]: Message): void {
    const sendReply = (response: object) =>
      sendMessage(socket, [joinReference, reference, topic, 'phx_reply', { status: 'ok', response }]);
    // Compares the socket too, because several clients can use the same topic.
    const isSameChannel = (channel: Channel) => channel.socket === socket && channel.topic === topic;

    if (event === 'heartbeat') sendReply({});
    if (event === 'access_token') {
      for (const channel of this.channels.filter(isSameChannel)) channel.token = payload.access_token;
    }
    if (event === 'phx_leave') {
      this.removeChannels(isSameChannel);
      sendReply({});
    }
    if (event === 'phx_join') {
      const { postgres_changes } = payload.config as { postgres_changes: Omit<FeedSubscription, 'id'>[] };
      const subscriptions = postgres_changes.map((subscription) => ({
        ...subscription,
        id: ++this.lastSubscriptionId,
      }));
      // A repeated join replaces the old channel. With both in the list, the client would get each
      // change twice.
      this.removeChannels(isSameChannel);
      this.channels.push({ socket, topic, joinReference, token: payload.access_token, subscriptions });
      // Returns the new ids, because later changes refer to subscriptions only by id.
      sendReply({ postgres_changes: subscriptions });
    }
  }

  private sendChange(
    { socket, topic, joinReference, token, subscriptions }: Channel,
    { table, id, before, after }: RowChange,
  ): void {
    const changedRow = after ?? before;
    if (!changedRow?.userId) return;
    // Sends only ids, because the app loads the record from the server.
    const record = { id, user_id: changedRow.userId };
    // For example, a row with `before` but no `after` was deleted, and a row with both was
    // updated.
    const eventType = before ? (after ? 'UPDATE' : 'DELETE') : 'INSERT';
    const subscriptionIds = subscriptions
      .filter(
        (subscription) =>
          subscription.table === table && (subscription.event === '*' || subscription.event === eventType),
      )
      .filter(
        ({ filter }) =>
          !filter || Object.entries(record).some(([name, value]) => filter === `${name}=eq.${value}`),
      )
      .map((subscription) => subscription.id);
    // Reads the token for each change, so a token replaced by an `access_token` message counts
    // from the next change on.
    if (!subscriptionIds.length || readAccessToken(this.tables, token)?.user.id !== changedRow.userId) return;
    const columns = Object.keys(record).map((name) => ({ name, type: 'uuid' }));
    const data = {
      schema: 'public',
      table,
      type: eventType,
      commit_timestamp: new Date().toISOString(),
      columns,
      ...(after && { record }),
      ...(before && { old_record: record }),
      errors: null,
    };
    // The reference is null because this message answers no request.
    sendMessage(socket, [joinReference, null, topic, 'postgres_changes', { ids: subscriptionIds, data }]);
  }

  private removeChannels(matches: (channel: Channel) => boolean): void {
    this.channels = this.channels.filter((channel) => !matches(channel));
  }
}

const sendMessage = (socket: WebSocket, message: Message) => socket.send(JSON.stringify(message));
