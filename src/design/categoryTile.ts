/*
 * Chooses a glyph and a background color for a spending or income category. An icon that names a
 * picture directly wins; otherwise icon and name are searched together for Vietnamese and English
 * keywords, and "shopping" is the fallback. The picture found this way is then looked up in the
 * tile table, where income replaces the table's color.
 */
import type { IconName } from './AppIcon';
import type { ThemePalette } from './palettes';
import type { PaperArtId } from './paperAssets';

/**
 * Names of palette entries, not color values, so a tile follows the current theme.
 */
type TileColor = 'pocketCoral' | 'pocketBlue' | 'pocketLilac' | 'pocketMint';

/**
 * The keys are also the icon names that count as a direct choice. `satisfies` checks every entry
 * but keeps the exact keys, from which `CategoryArt` is derived.
 */
const tileByIllustration = {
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

export type CategoryArt = keyof typeof tileByIllustration;

/** The first matching word determines the picture of a category, so keep this order. */
const categoryKeywords: [CategoryArt, RegExp][] = [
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

/** Removes accents and converts the text to lower case: "Đi chợ" becomes "di cho". */
const removeAccents = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/đ/gi, 'd')
    .toLowerCase();

/** Whether the user has chosen this icon. False for "shopping", because it is the default icon. */
const isIllustrationName = (icon: string): icon is CategoryArt =>
  icon !== 'shopping' && Object.hasOwn(tileByIllustration, icon);

/** Returns the picture for a category, which depends on its icon and name. */
export function categoryArt(icon: string | null | undefined, name = ''): CategoryArt {
  // A direct choice ignores the name: the icon "gift" with the name "Cho mẹ" stays a gift,
  // although "cho" is a pet keyword.
  if (icon && isIllustrationName(icon)) return icon;
  // The icon takes part in the search, so "car-outline" with the name "Taxi" finds "car" and
  // becomes transport. The keywords are written in lower case without accents and match only
  // because the text is converted the same way.
  const searchText = removeAccents(`${icon ?? ''} ${name}`);
  // Most keywords match inside longer words too, so a new short keyword can take over names from
  // later entries. "Nha khoa" gets the health picture because that entry stands before home with
  // its "nha".
  return categoryKeywords.find(([, keyword]) => keyword.test(searchText))?.[0] ?? 'shopping';
}

/** Returns the icon and background color of a category. */
export function categoryTile(
  icon: string | null | undefined,
  name: string,
  isIncome: boolean,
  colors: ThemePalette,
): { name: IconName; color: string } {
  // The lookup needs no fallback, since `categoryArt` returns a key of the table in every case.
  const [glyph, color] = tileByIllustration[categoryArt(icon, name)];
  return { name: glyph, color: colors[isIncome ? 'pocketMint' : color] };
}
