import { pick, seededRandom } from '../random';
import { createMatcher } from './routing';

export type Fault =
  /** The connection breaks. The request has no effect. */
  | 'refuse'
  /** The server never replies. The request has no effect. */
  | 'ignore'
  /** The request takes effect, but the connection breaks before the reply. */
  | 'lose-answer'
  /** The request takes effect, but the server never replies. */
  | 'keep-answer'
  /** The request takes effect, but the connection breaks in the middle of the reply. */
  | 'cut-answer'
  /** The request takes effect, but a gateway replies with a timeout. */
  | 'gateway-timeout'
  /** A Wi-Fi hotspot replies with its own page and status 200. The request has no effect. */
  | 'web-page'
  /** The request succeeds, but the connection of the realtime feed breaks. */
  | 'drop-feed'
  /** The request succeeds, but the reply is delayed by this number of milliseconds, or until the promise resolves. */
  | { delay: number | Promise<void> }
  /** The server replies with this status. The request has no effect. */
  | 401
  | 409
  | 429
  | 500;

export interface FaultRule {
  /**
   * The requests that fail, for example "POST /v1/transactions", "PATCH /v1/accounts/:id" or "* /v1/*". By default, all
   * requests.
   */
  on?: string;
  /** If there are several, one is chosen at random for each request. */
  fault: Fault | Fault[];
  /** The maximum number of requests that fail. By default 1, or unlimited if `chance` is below 1. */
  times?: number;
  /** The probability that a request fails, from 0 to 1. */
  chance?: number;
  seed?: number;
  /** Called for each request that fails. */
  onRequest?(): void;
}

const hashCharacter = (hash: number, character: string) =>
  (Math.imul(hash, 31) + character.charCodeAt(0)) | 0;

/** Decides which requests fail, and how. */
export class FaultInjector {
  private rules: ((request: string) => Fault | null)[] = [];

  /** Returns a function that removes the rule. */
  addRule({ on = '*', fault, times, chance = 1, seed = 1, onRequest }: FaultRule): () => void {
    const matches = createMatcher(on);
    const randomSources = new Map<string, () => number>();
    /** Each endpoint has its own random numbers, because the order in which requests arrive can depend on timing. */
    const randomFor = (request: string) => {
      const endpoint = request.replace(/[0-9a-f]{8}-[0-9a-f-]{27}/g, '');
      const source = randomSources.get(endpoint) ?? seededRandom([...endpoint].reduce(hashCharacter, seed));
      randomSources.set(endpoint, source);
      return source;
    };
    const choices = [fault].flat();
    let remaining = times ?? (chance < 1 ? Number.POSITIVE_INFINITY : 1);
    const rule = (request: string) => {
      if (remaining < 1 || !matches(request)) return null;
      const random = randomFor(request);
      if (random() >= chance) return null;
      remaining -= 1;
      onRequest?.();
      return pick(random, choices);
    };
    this.rules.push(rule);
    return () => {
      this.rules = this.rules.filter((other) => other !== rule);
    };
  }

  nextFault(request: string): Fault | null {
    for (const rule of this.rules) {
      const fault = rule(request);
      if (fault) return fault;
    }
    return null;
  }

  /** Removes all rules. */
  clear(): void {
    this.rules = [];
  }
}
