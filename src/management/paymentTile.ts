import type { IconName } from '@/src/design/AppIcon';

/** The icon for each kind of payment. The words are searched in the payment's title. */
const titlePatternsWithIcon: [RegExp, IconName][] = [
  [/điện(?! thoại)|dien|electric/, 'lightning-bolt-outline'],
  [/nước|nuoc|water/, 'water-outline'],
  [/nhà|nha |rent|home/, 'home-outline'],
  [/internet|wifi|mạng|mang/, 'wifi'],
  [/điện thoại|phone|data|4g|5g/, 'cellphone'],
  [/netflix|youtube|spotify|music|phim|video/, 'play-circle-outline'],
  [/gym|fitness|yoga/, 'dumbbell'],
  [/cloud|drive|storage/, 'cloud-outline'],
];

/** Returns the icon for a bill or subscription with this title. */
export function titleIcon(title: string): IconName {
  const text = title.toLowerCase();
  return titlePatternsWithIcon.find(([pattern]) => pattern.test(text))?.[1] ?? 'receipt-text-outline';
}

/** Returns the color for a position in a list. The colors repeat. */
export const toneAt = <Tone>(tones: readonly Tone[], index: number): Tone => tones[index % tones.length]!;
