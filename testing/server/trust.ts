import { runInThisContext } from 'node:vm';
import { WebSocket } from 'ws';

interface HttpClient {
  new (options: { connect: { ca: string } }): unknown;
}

/** From now on, `fetch` and `WebSocket` of this process take the stand-in's certificate, and no other. */
export function trustCertificate(ca: string): void {
  const node = runInThisContext('globalThis');
  // Node keeps the client behind its `fetch` here, from the first use on.
  const place = Symbol.for('undici.globalDispatcher.1');
  new node.Headers();
  const Client = node[place].constructor as HttpClient;
  node[place] = new Client({ connect: { ca } });

  class TrustingWebSocket extends WebSocket {
    constructor(address: string | URL, protocols?: string | string[]) {
      super(address, protocols, { ca });
    }
  }
  Object.assign(globalThis, { WebSocket: TrustingWebSocket });
}
