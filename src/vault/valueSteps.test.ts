import { between, pick, seededRandom } from '@/testing/random';
import { type Step, stepsBetween, takeSteps } from './valueSteps';

type Json = string | number | null | Json[] | { [key: string]: Json };

const random = seededRandom(7);

function anything(depth = 3): Json {
  const few = Array.from({ length: between(random, 0, 3) }, (_, index) => index);
  const kind = depth > 0 ? random() : 1;
  if (kind < 0.4) return few.map(() => anything(depth - 1));
  if (kind < 0.7) return Object.fromEntries(few.map((key) => [key, anything(depth - 1)]));
  return pick(random, [null, '', 'phở', between(random, 0, 1_000_000)]);
}

/** Changed in one place. All other parts are the very same objects, as in the app. */
function edited(value: Json): Json {
  if (typeof value !== 'object' || value === null || random() < 0.05) return anything();
  const at = between(random, 0, 3);
  if (!Array.isArray(value)) {
    const { [at]: old = null, ...others } = value;
    return random() < 0.2 ? others : { ...others, [at]: edited(old) };
  }
  const next = [...value];
  if (random() < 0.5) next.splice(at, between(random, 0, 1), anything());
  else if (random() < 0.3) next.splice(at, 2);
  else if (at < next.length) next[at] = edited(next[at]!);
  return next;
}

test('whatever changes in a value, and however often it is read in between, its steps lead to it', () => {
  let value: Json = [];
  let whole = '[]';
  let steps: Step[] = [];
  let readBack = 0;
  for (let count = 0; count < 5_000; count += 1) {
    const next = edited(value);
    const latest = stepsBetween(value, next);
    value = next;
    steps = latest ? [...steps, ...latest] : [];
    if (!latest) whole = JSON.stringify(value);
    if (random() < 0.7) continue;

    const read = JSON.parse(whole) as Json;
    steps = JSON.parse(JSON.stringify(steps)) as Step[];
    takeSteps(read, steps);
    expect(read).toEqual(value);
    value = read;
    if (steps.length > 1) readBack += 1;
  }
  expect(readBack).toBeGreaterThan(500);
});
