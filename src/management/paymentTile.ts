import type { IconName } from '@/src/design/AppIcon';

/**
 * What people call their payments, without word boundaries. The first line that knows a word wins: "Wifi nhà" is a home.
 */
const words: [RegExp, IconName][] = [
  [/điện(?! thoại)|dien|electric/, 'lightning-bolt-outline'],
  [/nước|nuoc|water/, 'water-outline'],
  [/nhà|nha |rent|home/, 'home-outline'],
  [/internet|wifi|mạng|mang/, 'wifi'],
  [/điện thoại|phone|data|4g|5g/, 'cellphone'],
  [/netflix|youtube|spotify|music|phim|video/, 'play-circle-outline'],
  [/gym|fitness|yoga/, 'dumbbell'],
  [/cloud|drive|storage/, 'cloud-outline'],
];

/** The icon of a bill or recurring cost, told from its title. */
export function titleIcon(title: string): IconName {
  const text = title.toLowerCase();
  return words.find(([word]) => word.test(text))?.[1] ?? 'receipt-text-outline';
}

/** One colour after the other, and again from the first. */
export const toneAt = <Tone>(tones: readonly Tone[], index: number): Tone => tones[index % tones.length]!;
