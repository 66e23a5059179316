import { runInThisContext } from 'node:vm';
import { WebSocket } from 'ws';

interface HttpClient {
  new (options: { connect: { ca: string } }): unknown;
}

/** From now on, `fetch` and `WebSocket` of this process take the stand-in's certificate, and no other. */
export function trustCertificate(ca: string): void {
  const node = runInThisContext('globalThis');
  // Node keeps the client behind its `fetch` here, from the first use on; since version 26 in the first of the two.
  new node.Headers();
  const places = ['2', '1'].map((number) => Symbol.for(`undici.globalDispatcher.${number}`));
  const place = places.find((known) => node[known])!;
  const Client = node[place].constructor as HttpClient;
  node[place] = new Client({ connect: { ca } });

  class TrustingWebSocket extends WebSocket {
    constructor(address: string | URL, protocols?: string | string[]) {
      super(address, protocols, { ca });
    }
  }
  Object.assign(globalThis, { WebSocket: TrustingWebSocket });
}
