// The phone's own modules have no key derivation. This one works on whole words and blocks, since it runs
// SHA-256's inner step hundreds of thousands of times.
// biome-ignore format: a table
const firstState = Int32Array.of(
  0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a, 0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19,
);
// biome-ignore format: a table
const constants = Int32Array.of(
  0x428a2f98, 0x71374491, 0xb5c0fbcf, 0xe9b5dba5, 0x3956c25b, 0x59f111f1, 0x923f82a4, 0xab1c5ed5,
  0xd807aa98, 0x12835b01, 0x243185be, 0x550c7dc3, 0x72be5d74, 0x80deb1fe, 0x9bdc06a7, 0xc19bf174,
  0xe49b69c1, 0xefbe4786, 0x0fc19dc6, 0x240ca1cc, 0x2de92c6f, 0x4a7484aa, 0x5cb0a9dc, 0x76f988da,
  0x983e5152, 0xa831c66d, 0xb00327c8, 0xbf597fc7, 0xc6e00bf3, 0xd5a79147, 0x06ca6351, 0x14292967,
  0x27b70a85, 0x2e1b2138, 0x4d2c6dfc, 0x53380d13, 0x650a7354, 0x766a0abb, 0x81c2c92e, 0x92722c85,
  0xa2bfe8a1, 0xa81a664b, 0xc24b8b70, 0xc76c51a3, 0xd192e819, 0xd6990624, 0xf40e3585, 0x106aa070,
  0x19a4c116, 0x1e376c08, 0x2748774c, 0x34b0bcb5, 0x391c0cb3, 0x4ed8aa4a, 0x5b9cca4f, 0x682e6ff3,
  0x748f82ee, 0x78a5636f, 0x84c87814, 0x8cc70208, 0x90befffa, 0xa4506ceb, 0xbef9a3f7, 0xc67178f2,
);

const blockBytes = 64;
/** About a hundredth of a second on a slow phone. */
const roundsAtOnce = 200;

/** PBKDF2 with HMAC-SHA-256, in slices between which the app answers touches. */
export async function pbkdf2InSlices(
  password: Uint8Array,
  salt: Uint8Array,
  rounds: number,
  length: number,
): Promise<Uint8Array> {
  const key = new Uint8Array(blockBytes);
  key.set(password.length > blockBytes ? toBytes(hash(firstState, password, 0)) : password);
  const inner = step(firstState, toWords(key.map((byte) => byte ^ 0x36)));
  const outer = step(firstState, toWords(key.map((byte) => byte ^ 0x5c)));

  // One block that holds a hash, closed as the end of a message of two blocks.
  const block = new Int32Array(16);
  block[8] = 1 << 31;
  block[15] = (blockBytes + 32) * 8;
  const hashOfHash = (state: Int32Array, value: Int32Array) => {
    block.set(value);
    return step(state, block);
  };

  const derived: number[] = [];
  for (let part = 1; derived.length < length; part += 1) {
    const numbered = Uint8Array.of(...salt, ...toBytes(Int32Array.of(part)));
    let value = hashOfHash(outer, hash(inner, numbered, blockBytes));
    const sum = value;
    for (let round = 1; round < rounds; round += 1) {
      value = hashOfHash(outer, hashOfHash(inner, value));
      for (let i = 0; i < 8; i += 1) sum[i]! ^= value[i]!;
      if (round % roundsAtOnce === 0) await new Promise((resolve) => setTimeout(resolve, 0));
    }
    derived.push(...toBytes(sum));
  }
  return Uint8Array.from(derived.slice(0, length));
}

/** Ends a message whose first `before` bytes are in `state` already. */
function hash(state: Int32Array, rest: Uint8Array, before: number): Int32Array {
  const padded = new Uint8Array(Math.ceil((rest.length + 9) / blockBytes) * blockBytes);
  padded.set(rest);
  padded[rest.length] = 0x80;
  const words = toWords(padded);
  words[words.length - 1] = (before + rest.length) * 8;
  let next = state;
  for (let at = 0; at < words.length; at += 16) next = step(next, words.subarray(at, at + 16));
  return next;
}

const schedule = new Int32Array(64);
const turned = (word: number, by: number) => (word >>> by) | (word << (32 - by));

/** Takes one block of 16 words into the state. */
function step(state: Int32Array, block: Int32Array): Int32Array {
  schedule.set(block);
  for (let i = 16; i < 64; i += 1) {
    const early = schedule[i - 15]!;
    const late = schedule[i - 2]!;
    const mixedEarly = turned(early, 7) ^ turned(early, 18) ^ (early >>> 3);
    const mixedLate = turned(late, 17) ^ turned(late, 19) ^ (late >>> 10);
    schedule[i] = schedule[i - 16]! + mixedEarly + schedule[i - 7]! + mixedLate;
  }

  let [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0, g = 0, h = 0] = state;
  for (let i = 0; i < 64; i += 1) {
    const choice = (e & f) ^ (~e & g);
    const majority = (a & b) ^ (a & c) ^ (b & c);
    const first = h + (turned(e, 6) ^ turned(e, 11) ^ turned(e, 25)) + choice + constants[i]! + schedule[i]!;
    const second = (turned(a, 2) ^ turned(a, 13) ^ turned(a, 22)) + majority;
    h = g;
    g = f;
    f = e;
    e = (d + first) | 0;
    d = c;
    c = b;
    b = a;
    a = (first + second) | 0;
  }
  return Int32Array.of(
    state[0]! + a,
    state[1]! + b,
    state[2]! + c,
    state[3]! + d,
    state[4]! + e,
    state[5]! + f,
    state[6]! + g,
    state[7]! + h,
  );
}

function toWords(bytes: Uint8Array): Int32Array {
  const view = new DataView(bytes.buffer, bytes.byteOffset);
  return Int32Array.from({ length: bytes.length / 4 }, (_, i) => view.getInt32(i * 4));
}

function toBytes(words: Int32Array): Uint8Array {
  const bytes = new Uint8Array(words.length * 4);
  const view = new DataView(bytes.buffer);
  for (let i = 0; i < words.length; i += 1) view.setInt32(i * 4, words[i]!);
  return bytes;
}
