import { createSeededRandom, pickRandomItem } from '../random';
import { createMatcher } from './routing';

export type Fault =
  /** The connection breaks. The server doesn't process the request. */
  | 'disconnect'
  /** The server never replies, and doesn't process the request. */
  | 'ignore'
  /** The server processes the request, but the connection breaks before the reply. */
  | 'lose-reply'
  /** The server processes the request, but never replies. */
  | 'withhold-reply'
  /** The server processes the request, but the connection breaks during the reply. */
  | 'cut-reply'
  /** The server processes the request, but the reply is a timeout error. */
  | 'gateway-timeout'
  /** A Wi-Fi login page replies instead of the server. */
  | 'web-page'
  /** The request succeeds, but the realtime feed disconnects. */
  | 'drop-feed'
  /** The request succeeds, but the reply is delayed. */
  | { delay: number | Promise<void> }
  /** The server replies with this HTTP status, and doesn't process the request. */
  | 401
  | 409
  | 429
  | 500;

export interface FaultRule {
  /** The requests that fail, for example "PATCH /v1/accounts/:id". By default, all requests fail. */
  on?: string;
  /** How the requests fail. If there are several faults, each request gets a random one. */
  fault: Fault | Fault[];
  /** How many requests fail at most. */
  times?: number;
  /** The probability that a request fails, from 0 to 1. */
  chance?: number;
  seed?: number;
  /** Called for each request that fails. */
  onRequest?(): void;
}

const addCharacterToHash = (hash: number, character: string) =>
  (Math.imul(hash, 31) + character.charCodeAt(0)) | 0;

/** Decides which requests fail, and how. */
export class FaultInjector {
  private rules: ((request: string) => Fault | null)[] = [];

  /** Makes some requests fail. Returns a function that ends this. */
  addRule({ on = '*', fault, times, chance = 1, seed = 1, onRequest }: FaultRule): () => void {
    const matchesRequest = createMatcher(on);
    const randomSources = new Map<string, () => number>();
    /** Each endpoint has its own random numbers, because the order of the requests can differ. */
    const getRandomSource = (request: string) => {
      const endpoint = request.replace(/[0-9a-f]{8}-[0-9a-f-]{27}/g, '');
      const randomSource =
        randomSources.get(endpoint) ?? createSeededRandom([...endpoint].reduce(addCharacterToHash, seed));
      randomSources.set(endpoint, randomSource);
      return randomSource;
    };
    const possibleFaults = [fault].flat();
    let remainingCount = times ?? (chance < 1 ? Number.POSITIVE_INFINITY : 1);
    const chooseFault = (request: string) => {
      if (remainingCount < 1 || !matchesRequest(request)) return null;
      const random = getRandomSource(request);
      if (random() >= chance) return null;
      remainingCount -= 1;
      onRequest?.();
      return pickRandomItem(random, possibleFaults);
    };
    this.rules.push(chooseFault);
    return () => {
      this.rules = this.rules.filter((other) => other !== chooseFault);
    };
  }

  nextFault(request: string): Fault | null {
    for (const rule of this.rules) {
      const fault = rule(request);
      if (fault) return fault;
    }
    return null;
  }

  clear(): void {
    this.rules = [];
  }
}
