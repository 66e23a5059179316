import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Change, Tables } from './tables';
import { tokenHolder } from './users';

/** What a client asked to hear of: the changes of one table, in the rows that its filter lets through. */
interface Wish {
  id: number;
  event: string;
  schema: string;
  table: string;
  filter?: string;
}

interface Channel {
  socket: WebSocket;
  topic: string;
  joinedBy: string;
  token: unknown;
  wishes: Wish[];
}

type Message = [
  joinedBy: string,
  reference: string | null,
  topic: string,
  event: string,
  payload: Record<string, unknown>,
];

/** Silent: it lets people in, and tells them nothing. Shut: nobody gets through to it, as in some networks. */
export type FeedState = 'open' | 'silent' | 'shut';

/** The hosted backend's feed of changed rows. Everybody hears of their own rows only. */
export class Feed {
  private readonly server = new WebSocketServer({ noServer: true });
  private channels: Channel[] = [];
  private wishes = 0;
  private state: FeedState = 'open';

  constructor(private readonly tables: Tables) {
    tables.onChange((changes) => {
      if (this.state !== 'open') return;
      for (const change of changes) for (const channel of this.channels) this.tell(channel, change);
    });
  }

  connect(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    if (this.state === 'shut') return void stream.destroy();
    this.server.handleUpgrade(request, stream, head, (socket) => {
      socket.on('message', (text) => this.hear(socket, JSON.parse(String(text))));
      socket.on('close', () => this.leave((channel) => channel.socket === socket));
    });
  }

  /** How many phones of a person hear of changes at this moment. */
  followers(userId: string): number {
    return this.channels.filter(({ token }) => tokenHolder(this.tables, token)?.person.id === userId).length;
  }

  /** Breaks all connections; clients come back by themselves. */
  drop(): void {
    for (const socket of this.server.clients) socket.terminate();
    this.channels = [];
  }

  /** Nobody notices when it falls silent. After that, whoever wants to hear of changes has to come anew. */
  turn(state: FeedState): void {
    this.state = state;
    if (state !== 'silent') this.drop();
  }

  private hear(socket: WebSocket, [joinedBy, reference, topic, event, payload]: Message): void {
    const answer = (response: object) =>
      post(socket, [joinedBy, reference, topic, 'phx_reply', { status: 'ok', response }]);
    const isThis = (channel: Channel) => channel.socket === socket && channel.topic === topic;

    if (event === 'heartbeat') answer({});
    if (event === 'access_token') {
      for (const channel of this.channels.filter(isThis)) channel.token = payload.access_token;
    }
    if (event === 'phx_leave') {
      this.leave(isThis);
      answer({});
    }
    if (event === 'phx_join') {
      const { postgres_changes } = payload.config as { postgres_changes: Omit<Wish, 'id'>[] };
      const wishes = postgres_changes.map((wish) => ({ ...wish, id: ++this.wishes }));
      this.leave(isThis);
      this.channels.push({ socket, topic, joinedBy, token: payload.access_token, wishes });
      answer({ postgres_changes: wishes });
    }
  }

  private tell(
    { socket, topic, joinedBy, token, wishes }: Channel,
    { table, id, before, after }: Change,
  ): void {
    const row = after ?? before;
    if (!row?.userId) return;
    // Names the row; what is in it the REST API tells.
    const record = { id, user_id: row.userId };
    const type = before ? (after ? 'UPDATE' : 'DELETE') : 'INSERT';
    const ids = wishes
      .filter((wish) => wish.table === table && (wish.event === '*' || wish.event === type))
      .filter(
        ({ filter }) => !filter || Object.entries(record).some(([name, is]) => filter === `${name}=eq.${is}`),
      )
      .map((wish) => wish.id);
    if (!ids.length || tokenHolder(this.tables, token)?.person.id !== row.userId) return;
    const columns = Object.keys(record).map((name) => ({ name, type: 'uuid' }));
    const data = {
      schema: 'public',
      table,
      type,
      commit_timestamp: new Date().toISOString(),
      columns,
      ...(after && { record }),
      ...(before && { old_record: record }),
      errors: null,
    };
    post(socket, [joinedBy, null, topic, 'postgres_changes', { ids, data }]);
  }

  private leave(isGone: (channel: Channel) => boolean): void {
    this.channels = this.channels.filter((channel) => !isGone(channel));
  }
}

const post = (socket: WebSocket, message: Message) => socket.send(JSON.stringify(message));
