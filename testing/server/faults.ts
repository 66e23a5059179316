import { pick, seededRandom } from '../random';
import { createMatcher } from './routing';

export type Fault =
  /** The connection breaks. The request has no effect. */
  | 'disconnect'
  /** The server never replies. The request has no effect. */
  | 'ignore'
  /** The request takes effect, but the connection breaks before the reply. */
  | 'lose-reply'
  /** The request takes effect, but the server never replies. */
  | 'withhold-reply'
  /** The request takes effect, but the connection breaks in the middle of the reply. */
  | 'cut-reply'
  /** The request takes effect, but a gateway replies with a timeout. */
  | 'gateway-timeout'
  /** A Wi-Fi hotspot replies with its own page and status 200. The request has no effect. */
  | 'web-page'
  /** The request succeeds, but the realtime feed disconnects. */
  | 'drop-feed'
  /** The request succeeds, but the reply is delayed by a number of milliseconds, or until a promise resolves. */
  | { delay: number | Promise<void> }
  /** The server replies with this status. The request has no effect. */
  | 401
  | 409
  | 429
  | 500;

export interface FaultRule {
  /** The requests that fail, for example "PATCH /v1/accounts/:id" or "* /v1/*". By default, all requests. */
  on?: string;
  /** How the requests fail. If there are several faults, one is chosen at random for each request. */
  fault: Fault | Fault[];
  /** The maximum number of requests that fail. By default 1, or unlimited if `chance` is below 1. */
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

  /** Adds a rule, and returns a function that removes it. */
  addRule({ on = '*', fault, times, chance = 1, seed = 1, onRequest }: FaultRule): () => void {
    const matchesRequest = createMatcher(on);
    const randomSources = new Map<string, () => number>();
    /** Each endpoint has its own random numbers, because requests can arrive in a different order each time. */
    const getRandomSource = (request: string) => {
      const endpoint = request.replace(/[0-9a-f]{8}-[0-9a-f-]{27}/g, '');
      const randomSource =
        randomSources.get(endpoint) ?? seededRandom([...endpoint].reduce(addCharacterToHash, seed));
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
      return pick(random, possibleFaults);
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
