import { runInThisContext } from 'node:vm';
import { WebSocket } from 'ws';

interface HttpAgentClass {
  new (options: { connect: { ca: string } }): unknown;
}

/** Makes this process trust only the certificate of the fake server. */
export function trustCertificate(ca: string): void {
  const nodeGlobals = runInThisContext('globalThis');
  // Makes Node create its HTTP client, which is replaced below.
  new nodeGlobals.Headers();
  const symbols = ['2', '1'].map((number) => Symbol.for(`undici.globalDispatcher.${number}`));
  const dispatcherSymbol = symbols.find((symbol) => nodeGlobals[symbol])!;
  const HttpAgent = nodeGlobals[dispatcherSymbol].constructor as HttpAgentClass;
  nodeGlobals[dispatcherSymbol] = new HttpAgent({ connect: { ca } });

  class TrustingWebSocket extends WebSocket {
    constructor(address: string | URL, protocols?: string | string[]) {
      super(address, protocols, { ca });
    }
  }
  Object.assign(globalThis, { WebSocket: TrustingWebSocket });
}
