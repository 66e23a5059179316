/*
 * Maps picture ids to bundled images, turns a stored id into one that can be shown, and builds the
 * list of pictures for budgets. The keys of `paperAssets` are the single source: the id type, the
 * id check and the choices all follow from them. A new picture therefore appears among the budget
 * choices unless it is also added to `artIdsHiddenForBudgets`. Each `require` needs a literal
 * path, because the bundler resolves it at build time.
 */
import type { ImageSourcePropType } from 'react-native';

/** The illustrations by id. The ids are stored in the user's data, so don't change them. */
export const paperAssets = {
  monthCloseScene: require('@/assets/paper-v3/planning/month-close-scene-v1.webp'),
  saveJar: require('@/assets/paper-v3/wallet/save-jar-v1.webp'),
  receiptV2: require('@/assets/paper-v3/ocr/receipt-v2.webp'),
  receipt: require('@/assets/paper/receipt-envelope-v1.webp'),
  receiptNote: require('@/assets/paper/auth-receipt-v2.webp'),
  bloom: require('@/assets/paper/tandry-money-bloom-v2.webp'),
  moneyBloomScene: require('@/assets/paper-v3/home/money-bloom-scene-v1.webp'),
  rhythmEmptyScene: require('@/assets/paper-v3/home/rhythm-empty-scene-v1.webp'),
  food: require('@/assets/paper/pocket-food-v2.webp'),
  transport: require('@/assets/paper/pocket-transport-v2.webp'),
  leisure: require('@/assets/paper/pocket-leisure-v2.webp'),
  shopping: require('@/assets/paper/category-shopping-v1.webp'),
  home: require('@/assets/paper/category-home-v1.webp'),
  health: require('@/assets/paper/category-health-v1.webp'),
  gift: require('@/assets/paper/category-gift-v1.webp'),
  beauty: require('@/assets/paper/category-beauty-v1.webp'),
  bills: require('@/assets/paper/category-bills-v1.webp'),
  cafe: require('@/assets/paper/category-cafe-v1.webp'),
  education: require('@/assets/paper/category-education-v1.webp'),
  fitness: require('@/assets/paper/category-fitness-v1.webp'),
  gaming: require('@/assets/paper/category-gaming-v1.webp'),
  groceries: require('@/assets/paper/category-groceries-v1.webp'),
  music: require('@/assets/paper/category-music-v1.webp'),
  pet: require('@/assets/paper/category-pet-v1.webp'),
  salary: require('@/assets/paper/category-salary-v1.webp'),
  bonus: require('@/assets/paper/category-bonus-v1.webp'),
  investment: require('@/assets/paper/category-investment-v1.webp'),
  savings: require('@/assets/paper/category-savings-v1.webp'),
  security: require('@/assets/paper/category-security-v1.webp'),
  travel: require('@/assets/paper/category-travel-v1.webp'),
  vehicle: require('@/assets/paper/category-vehicle-v1.webp'),
  empty: require('@/assets/paper/state-empty-wallet-v1.webp'),
  error: require('@/assets/paper/state-error-plant-v1.webp'),
} satisfies Record<string, ImageSourcePropType>;

/**
 * `satisfies` checks the images without widening the keys, so this is a union of the exact ids and
 * not just `string`.
 */
export type PaperArtId = keyof typeof paperAssets;

/**
 * Looks at own properties only. With `in`, "toString" would pass as an id and `paperAssets` would
 * return a function instead of an image.
 */
const isPaperArtId = (id: string): id is PaperArtId => Object.hasOwn(paperAssets, id);

/** Returns the id of an illustration, or "shopping" if this version of the app doesn't know it. */
export const resolvePaperAsset = (id: string): PaperArtId => (isPaperArtId(id) ? id : 'shopping');

/**
 * These four lead the list in this order. The filter below skips them, so they don't appear twice.
 */
const artIdsShownFirst: PaperArtId[] = ['shopping', 'home', 'health', 'gift'];
/**
 * Hidden only from the choices: `resolvePaperAsset` still accepts these ids. Of the 33 pictures
 * these 7 drop out, which leaves the 26 that the test expects. The rest keep the order of
 * `paperAssets`, and their labels are translation keys made from the id, such as `paperReceiptV2`
 * for `receiptV2`.
 */
const artIdsHiddenForBudgets: PaperArtId[] = [
  'receipt',
  'receiptNote',
  'empty',
  'error',
  'moneyBloomScene',
  'saveJar',
  'rhythmEmptyScene',
];

/** The illustrations that the user can choose for a budget. */
export const paperArtOptions = [
  ...artIdsShownFirst,
  ...(Object.keys(paperAssets) as PaperArtId[]).filter(
    (id) => !artIdsShownFirst.includes(id) && !artIdsHiddenForBudgets.includes(id),
  ),
].map((id) => ({ id, label: `paper${id.charAt(0).toUpperCase()}${id.slice(1)}` }));
