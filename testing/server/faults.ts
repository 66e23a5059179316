import { pick, seededRandom } from '../random';
import { fitter } from './routing';

export type Trouble =
  /** The connection breaks, and nothing is done. */
  | 'refuse'
  /** Nothing is done, and no answer ever comes. */
  | 'ignore'
  /** The work is done, but the connection breaks before the answer. */
  | 'lose-answer'
  /** The work is done, but no answer ever comes. */
  | 'keep-answer'
  /** The work is done, and the answer breaks off half-way. */
  | 'cut-answer'
  /** The work is done, but a gateway gives up on the server before, and answers in its place. */
  | 'gateway-timeout'
  /** Nothing is done: a hotspot shows its own page in place of the server, as if all were well. */
  | 'web-page'
  /** All is well, but the feed of changes breaks. */
  | 'drop-feed'
  /** All is well, but late: by so many milliseconds, or until something has come about. */
  | { late: number | Promise<void> }
  /** The server answers with this status, and nothing is done. */
  | 401
  | 409
  | 429
  | 500;

export interface Misbehaviour {
  /** Which requests: "POST /v1/transactions", "PATCH /v1/accounts/:id", "* /v1/*". Without it, all. */
  on?: string;
  /** One of these. */
  trouble: Trouble | Trouble[];
  /** How often in all. Once, unless `chance` is given. */
  times?: number;
  /** How likely for each request, from 0 to 1. */
  chance?: number;
  seed?: number;
  /** Hears of each request that goes wrong so. */
  onRequest?(): void;
}

const addLetter = (sum: number, letter: string) => (Math.imul(sum, 31) + letter.charCodeAt(0)) | 0;

/** Decides which requests go wrong, and how. */
export class Troubles {
  private plans: ((request: string) => Trouble | null)[] = [];

  /** Gives the way to end it early. */
  plan({ on = '*', trouble, times, chance = 1, seed = 1, onRequest }: Misbehaviour): () => void {
    const fits = fitter(on);
    const sources = new Map<string, () => number>();
    /** One for each kind of request: it often depends on the machine which of two arrives first. */
    const randomFor = (request: string) => {
      const kind = request.replace(/[0-9a-f]{8}-[0-9a-f-]{27}/g, '');
      const source = sources.get(kind) ?? seededRandom([...kind].reduce(addLetter, seed));
      sources.set(kind, source);
      return source;
    };
    const choices = [trouble].flat();
    let left = times ?? (chance < 1 ? Number.POSITIVE_INFINITY : 1);
    const plan = (request: string) => {
      if (left < 1 || !fits(request)) return null;
      const random = randomFor(request);
      if (random() >= chance) return null;
      left -= 1;
      onRequest?.();
      return pick(random, choices);
    };
    this.plans.push(plan);
    return () => {
      this.plans = this.plans.filter((other) => other !== plan);
    };
  }

  next(request: string): Trouble | null {
    for (const plan of this.plans) {
      const trouble = plan(request);
      if (trouble) return trouble;
    }
    return null;
  }

  /** All requests go well again. */
  end(): void {
    this.plans = [];
  }
}
