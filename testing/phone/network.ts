import type { App } from './app';
import { Shared } from './engine';
import type { Phone } from './phone';

/** Stands in the bundle for TanDry's server: a phone finds the server of its journey there. */
const builtIn = 'https://stand-in.invalid';

interface Asked {
  method: string;
  headers: [string, string][];
  redirect: 'follow' | 'error';
}

export function networkModules(phone: Phone, app: App) {
  const addressOf = (url: string) => {
    if (!phone.online) throw new Error('Unable to resolve host: No address associated with hostname');
    return url.replace(builtIn, phone.server.address);
  };

  class NativeResponse extends Shared {
    reply?: Response;
    address = '';
    private body?: Promise<Buffer>;
    get status() {
      return this.reply?.status ?? -1;
    }
    get statusText() {
      return this.reply?.statusText ?? '';
    }
    get url() {
      return this.address;
    }
    get redirected() {
      return this.reply?.redirected ?? false;
    }
    get _rawHeaders() {
      return [...(this.reply?.headers ?? [])];
    }
    read() {
      this.body ??= everythingThatComes(this.reply!).finally(() => this.emit('readyForJSFinalization'));
      return this.body;
    }
    async arrayBuffer() {
      const bytes = await this.read();
      return bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.length);
    }
    async text() {
      return (await this.read()).toString();
    }
    async startStreaming() {
      return this.read();
    }
    async cancelStreaming() {}
  }

  class NativeRequest extends Shared {
    private readonly end = new AbortController();
    constructor(private readonly response: NativeResponse) {
      super();
    }
    async start(url: string, { method, headers, redirect }: Asked, body: Buffer<ArrayBuffer> | null) {
      this.response.address = url;
      const { signal } = this.end;
      if (!headers.some(([name]) => name.toLowerCase() === 'cache-control')) phone.copies.push(url);
      this.response.reply = await fetch(addressOf(url), { method, headers, redirect, body, signal });
    }
    cancel() {
      this.end.abort();
    }
  }

  const sockets = new Map<number, WebSocket>();
  app.ends.add(() => {
    for (const socket of sockets.values()) socket.close();
  });
  const webSockets = {
    connect(url: string, protocols: string[] | null, _options: object, id: number) {
      const tell = (event: string, facts: object) => app.emit(event, { id, ...facts });
      try {
        const socket = new WebSocket(
          addressOf(url.replace(/^wss/, 'https')).replace(/^https/, 'wss'),
          protocols ?? [],
        );
        sockets.set(id, socket);
        socket.onopen = () => tell('websocketOpen', { protocol: socket.protocol });
        socket.onmessage = ({ data }) => tell('websocketMessage', { type: 'text', data });
        socket.onclose = ({ code, reason }) => tell('websocketClosed', { code, reason });
        socket.onerror = () => tell('websocketFailed', { message: 'The connection failed.' });
      } catch (error) {
        setImmediate(() => tell('websocketFailed', { message: String(error) }));
      }
    },
    send: (message: string, id: number) => sockets.get(id)?.send(message),
    close: (_code: number, _reason: string, id: number) => sockets.get(id)?.close(),
  };

  return { ExpoFetchModule: { NativeRequest, NativeResponse }, WebSocketModule: webSockets };
}

/** As Android's does it: a connection that breaks off ends the body, and nobody is told. */
async function everythingThatComes(reply: Response): Promise<Buffer> {
  const pieces: Uint8Array[] = [];
  try {
    for await (const piece of reply.body ?? []) pieces.push(piece);
  } catch {}
  return Buffer.concat(pieces);
}
