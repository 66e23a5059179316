/*
 * Provides fetch and WebSocket modules that make real connections, with the built-in server
 * address replaced by that of the phone's server. For fetch, the script creates a response, passes
 * it to a request and calls start, which fills the response that the script then reads. Sockets
 * are known by an id that the script chooses, and their results come back as events through
 * app.emit.
 */
import type { App } from './app';
import { Shared } from './engine';
import type { Phone } from './phone';

/** The Android app contains this server address. Tests send its requests to a fake server. */
const builtInServerUrl = 'https://stand-in.invalid';

interface RequestOptions {
  method: string;
  headers: [string, string][];
  redirect: 'follow' | 'error';
}

export function createNetworkModules(phone: Phone, app: App) {
  // Checks the connection for each request, so going offline affects the next one. The error
  // rejects start, while connect turns it into a websocketFailed event. Addresses of other servers
  // are returned unchanged.
  const resolveUrl = (url: string) => {
    if (!phone.online) throw new Error('Unable to resolve host: No address associated with hostname');
    return url.replace(builtInServerUrl, phone.server.address);
  };

  class NativeResponse extends Shared {
    reply?: Response;
    address = '';
    private body?: Promise<Buffer>;
    /**
     * Until start has stored a reply, the getters return defaults such as -1 instead of throwing.
     */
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
    readBody() {
      // The body of a reply can be read only once, so the promise is kept and shared by text,
      // arrayBuffer and startStreaming. The event is therefore sent once, after reading has
      // finished.
      this.body ??= readAvailableBody(this.reply!).finally(() => this.emit('readyForJSFinalization'));
      return this.body;
    }
    async arrayBuffer() {
      const bytes = await this.readBody();
      // A buffer can be a part of a larger block of memory. With an offset of 64 and a length of
      // 10, this takes only bytes 64 to 73 and leaves its neighbours out.
      return bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.length);
    }
    async text() {
      return (await this.readBody()).toString();
    }
    /**
     * Resolves with the whole body after it has been read, not piece by piece.
     */
    async startStreaming() {
      return this.readBody();
    }
    async cancelStreaming() {}
  }

  class NativeRequest extends Shared {
    private readonly abortController = new AbortController();
    constructor(private readonly response: NativeResponse) {
      super();
    }
    async start(
      url: string,
      { method, headers, redirect }: RequestOptions,
      body: Buffer<ArrayBuffer> | null,
    ) {
      // Stores the address that the app asked for, so the app doesn't see the address of the
      // phone's server.
      this.response.address = url;
      const { signal } = this.abortController;
      // Recorded before the request is sent, so requests that fail are included. Header names are
      // compared without regard to case.
      if (!headers.some(([name]) => name.toLowerCase() === 'cache-control')) phone.cacheableUrls.push(url);
      // If fetch rejects, reply stays unset and the status remains -1.
      this.response.reply = await fetch(resolveUrl(url), { method, headers, redirect, body, signal });
    }
    cancel() {
      this.abortController.abort();
    }
  }

  const sockets = new Map<number, WebSocket>();
  app.cleanups.add(() => {
    for (const socket of sockets.values()) socket.close();
  });
  const webSockets = {
    connect(url: string, protocols: string[] | null, _options: object, id: number) {
      const emitEvent = (event: string, data: object) => app.emit(event, { id, ...data });
      try {
        // The built-in address starts with https, so a wss address is changed to https for the
        // replacement and back to wss afterwards.
        const socket = new WebSocket(
          resolveUrl(url.replace(/^wss/, 'https')).replace(/^https/, 'wss'),
          protocols ?? [],
        );
        sockets.set(id, socket);
        socket.onopen = () => emitEvent('websocketOpen', { protocol: socket.protocol });
        socket.onmessage = ({ data }) => emitEvent('websocketMessage', { type: 'text', data });
        socket.onclose = ({ code, reason }) => emitEvent('websocketClosed', { code, reason });
        socket.onerror = () => emitEvent('websocketFailed', { message: 'The connection failed.' });
      } catch (error) {
        // Delays the event until connect has returned, so that the app learns of the failure in
        // the same way as for a connection that fails later.
        setImmediate(() => emitEvent('websocketFailed', { message: String(error) }));
      }
    },
    // An unknown id is ignored, for example after connect has failed.
    send: (message: string, id: number) => sockets.get(id)?.send(message),
    close: (_code: number, _reason: string, id: number) => sockets.get(id)?.close(),
  };

  return { ExpoFetchModule: { NativeRequest, NativeResponse }, WebSocketModule: webSockets };
}

/** Reads a reply until it ends or the connection breaks. */
async function readAvailableBody(reply: Response): Promise<Buffer> {
  const chunks: Uint8Array[] = [];
  // An error ends the loop and keeps what has arrived: if the connection breaks after 3 chunks of
  // 1,000 bytes, the result has 3,000 bytes. The caller can't tell this from a complete body. A
  // reply without a body gives an empty buffer.
  try {
    for await (const chunk of reply.body ?? []) chunks.push(chunk);
  } catch {}
  return Buffer.concat(chunks);
}
