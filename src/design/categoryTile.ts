import type { IconName } from './AppIcon';
import type { ThemePalette } from './palettes';
import type { PaperArtId } from './paperAssets';

type TileColor = 'pocketCoral' | 'pocketBlue' | 'pocketLilac' | 'pocketMint';

const tiles = {
  food: ['silverware-fork-knife', 'pocketCoral'],
  cafe: ['coffee-outline', 'pocketCoral'],
  groceries: ['cart-outline', 'pocketCoral'],
  transport: ['car-outline', 'pocketBlue'],
  vehicle: ['car-wrench', 'pocketBlue'],
  health: ['heart-outline', 'pocketLilac'],
  fitness: ['dumbbell', 'pocketLilac'],
  beauty: ['face-woman-shimmer-outline', 'pocketLilac'],
  pet: ['paw-outline', 'pocketLilac'],
  education: ['school-outline', 'pocketLilac'],
  bills: ['receipt-text-outline', 'pocketLilac'],
  savings: ['piggy-bank-outline', 'pocketMint'],
  security: ['shield-outline', 'pocketLilac'],
  gift: ['gift-outline', 'pocketLilac'],
  home: ['home-outline', 'pocketLilac'],
  leisure: ['movie-open-outline', 'pocketLilac'],
  music: ['music-note-outline', 'pocketLilac'],
  salary: ['cash', 'pocketMint'],
  bonus: ['cash-plus', 'pocketMint'],
  investment: ['chart-line', 'pocketMint'],
  shopping: ['shopping-outline', 'pocketLilac'],
} as const satisfies Partial<Record<PaperArtId, [IconName, TileColor]>>;

export type CategoryArt = keyof typeof tiles;

/**
 * What people call their categories, in plain letters. A word counts inside another one too, and the first line that knows
 * one wins: "Chợ" is a pet and "Âm nhạc" a home. Leave the order as it is, or pockets change their looks.
 */
const words: [CategoryArt, RegExp][] = [
  ['bonus', /bonus|thuong/],
  ['investment', /invest|dau tu|chung khoan/],
  ['salary', /salary|luong|thu nhap/],
  ['food', /food|restaurant|an uong|an sang|an trua|an toi|com|pho/],
  ['cafe', /coffee|ca phe|cafe|tra sua/],
  ['groceries', /groceries|sieu thi|tap hoa|di cho|bach hoa/],
  ['transport', /bus|car|bike|train|transport|di chuyen|di lai|xang|grab|\bbe\b/],
  ['vehicle', /vehicle|sua xe|rua xe|bao duong xe/],
  ['health', /medical|health|hospital|suc khoe|thuoc|benh|kham|nha khoa/],
  ['fitness', /fitness|gym|yoga|the thao/],
  ['beauty', /beauty|spa|cat toc|nail|my pham/],
  ['pet', /pet|thu cung|cho|meo/],
  ['education', /education|hoc phi|hoc tap|sach|truong hoc/],
  ['bills', /bill|hoa don|dien|nuoc|internet/],
  ['savings', /savings|tiet kiem|tich luy/],
  ['security', /security|bao hiem/],
  ['gift', /gift|qua tang|mung/],
  ['home', /home|house|nha/],
  ['leisure', /movie|game|gaming|leisure|giai tri|du lich|phim|cinema/],
  ['music', /music|nhac/],
];

/** "Đi chợ" as "di cho". */
const plainLetters = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/đ/gi, 'd')
    .toLowerCase();

/** A picture that somebody has chosen. "shopping" is what each form starts with: there, the name knows better. */
const isChosen = (icon: string): icon is CategoryArt => icon !== 'shopping' && Object.hasOwn(tiles, icon);

/** The paper art that suits a category: the one chosen for it, else one told from its icon key and its name. */
export function categoryArt(icon: string | null | undefined, name = ''): CategoryArt {
  if (icon && isChosen(icon)) return icon;
  const text = plainLetters(`${icon ?? ''} ${name}`);
  return words.find(([, word]) => word.test(text))?.[0] ?? 'shopping';
}

/** The picture of a category in a list: a glyph and the colour it lies on. Without a category, `name` is the title. */
export function categoryTile(
  icon: string | null | undefined,
  name: string,
  income: boolean,
  colors: ThemePalette,
): { name: IconName; color: string } {
  const [glyph, color] = tiles[categoryArt(icon, name)];
  return { name: glyph, color: colors[income ? 'pocketMint' : color] };
}
