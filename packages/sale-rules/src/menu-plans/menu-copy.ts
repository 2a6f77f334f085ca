/*
 * Words the subtitle and the upgrade note that a product shows on its tenant's menu. The exported
 * function looks up the tenant's menu rules, normalises the product's texts and price into one
 * Wording, and hands that to one of three writers: noted products (plates and packages among
 * them), pineapple add-ons, or agua fresca combos. Each writer recognises the note by pattern, so
 * a note in other words is shown as it stands or dropped, depending on the writer. With prices
 * hidden, the same paths run, but the notes are built without amounts.
 */
import { isFiniteNumber, isPositiveId, trimmedText } from '@brivel/core/values';
import { formatCurrency, plainCents } from '../money';
import { tenantMenuOf } from './tenant-menus';

export interface MenuCopyProduct {
  id: number;
  categoryId?: number | null;
  categoryModel?: { id?: number } | null;
  menuNote?: string | null;
  menuNotePrice?: number | null;
  shortDescription?: string | null;
  cashPrice?: number | null;
  basePrice?: number | null;
}

export interface MenuCopyOptions {
  showPrices?: boolean;
  currency?: string;
}

export interface MenuProductCopy {
  subtitle: string;
  upgradeNote: string;
}

/** What a product's copy is made from. */
interface Wording {
  description: string;
  note: string;
  /** Null unless it is above 0. */
  notePrice: number | null;
  showPrices: boolean;
  money: (amount: number) => string;
}

/**
 * The pieces below are strings, so that they can be joined around a product's own note. String.raw
 * keeps their backslashes.
 */
const DOLLARS = String.raw`\$[\d,]+(?:\.\d{1,2})?`;
/**
 * Takes the separator and a lead-in such as "Optional upgrade:" along, so that neither is left
 * dangling at the end of the description.
 */
const BEFORE_NOTE = String.raw`[.·]?\s*(?:Optional(?:\s+upgrade)?\s*:\s*)?`;
const NOTE_PRICE = String.raw`\s*(?:(?::|for)\s*)?(?:\(\s*)?(?:\+\s*)?${DOLLARS}(?:\s+total)?(?:\s*\))?`;
/**
 * The $ accepts a repeat only at the very end. The remark must stay the only capturing group,
 * because withoutRepeatedNote reads it as repeat[1].
 */
const AFTER_NOTE = String.raw`(?:${NOTE_PRICE})?(?:\s*(\(no\s+consomm[eé]\)))?[.!]?$`;
const ASADA_SURCHARGE = new RegExp(String.raw`(?:^|[.·]\s*)Asada\s*\+\s*${DOLLARS}\s+per\s+taco\.?`, 'gi');
const COMBO_PRICE = /(?:[.·]\s*)?With agua fresca:?\s*\$[\d,]+\.\d{2}\.?(?:\s*Meat upgrades extra\.?)?$/i;

/**
 * Without the escaping, a parenthesis or plus sign in a note would act as pattern syntax and could
 * shift the number of the captured remark.
 */
function literalPattern(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
}

/** Descriptions often end by repeating the note with a price, which would then stand on the menu twice. */
function withoutRepeatedNote({ description, note }: Wording): { rest: string; consommeRemark?: string } {
  // With the note "Add cheese", "Two tacos. Add cheese +$2 (no consommé)" leaves "Two tacos" and
  // the remark "(no consommé)". An empty note is skipped, as the pattern would then match at the
  // end of every description.
  const repeat = note ? new RegExp(BEFORE_NOTE + literalPattern(note) + AFTER_NOTE, 'i').exec(description) : null;
  if (!repeat) return { rest: description };
  return { rest: description.slice(0, repeat.index).trim(), consommeRemark: repeat[1] };
}

/** Whether a package's note prices four quesabirria tacos together without saying so. */
function needsWordTotal(note: string): boolean {
  return /quesabirria/i.test(note) && /4\s+(?:of\s+8\s+)?tacos?\b/i.test(note) && !/\btotal\b/i.test(note);
}

function notedCopy(wording: Wording, role: { isPackage: boolean; offersAguaFresca: boolean }): MenuProductCopy {
  const { note, notePrice, showPrices, money } = wording;
  const { rest, consommeRemark } = withoutRepeatedNote(wording);
  // The surcharge stands in the description itself, so hiding prices has to cut it out here.
  const subtitle = showPrices ? rest : rest.replace(ASADA_SURCHARGE, '').trim();

  if (role.offersAguaFresca && notePrice !== null && /^add\s+(?:an?\s+)?agua fresca$/i.test(note)) {
    return { subtitle, upgradeNote: showPrices ? `Add an Agua Fresca for ${money(notePrice)}` : 'Add an Agua Fresca' };
  }

  let upgradeNote = note;
  // The order matters: price, then "total", then the remark, as in "Make 4 of 8 tacos quesabirria
  // +$6.00 total (no consommé)". The remark is kept even when prices are hidden.
  if (note && showPrices && notePrice !== null) {
    upgradeNote += ` +${money(notePrice)}`;
    if (role.isPackage && needsWordTotal(note)) upgradeNote += ' total';
  }
  if (consommeRemark) upgradeNote += ` ${consommeRemark}`;
  return { subtitle, upgradeNote };
}

function pineappleCopy({ note, notePrice, showPrices, money }: Wording): MenuProductCopy {
  // A price above 0 is required even when prices are hidden; without it both texts stay empty.
  if (notePrice === null || !/^add\s+pineapple$/i.test(note)) return { subtitle: '', upgradeNote: '' };
  return { subtitle: '', upgradeNote: showPrices ? `Add pineapple +${money(notePrice)}` : 'Add pineapple' };
}

function comboCopy(wording: Wording, { cashPrice, basePrice }: MenuCopyProduct): MenuProductCopy {
  const { description, note, notePrice, showPrices, money } = wording;
  // A cash price of 0 still counts; the base price steps in only when the cash price is no finite
  // number.
  const price = isFiniteNumber(cashPrice) ? cashPrice : basePrice;
  if (!/agua\s+fresca/i.test(note) || notePrice === null || !isFiniteNumber(price) || price < 0) {
    return { subtitle: description, upgradeNote: '' };
  }
  // Adds whole cents, so no binary fraction creeps into the sum: 12.95 and 2.5 become 1295 + 250 =
  // 1545, which is 15.45.
  const together = (plainCents(price) + plainCents(notePrice)) / 100;
  return {
    subtitle: description.replace(COMBO_PRICE, '').trim(),
    upgradeNote: showPrices ? `With agua fresca from ${money(together)}` : 'Agua fresca available',
  };
}

/** How a product reads on its tenant's menu, or null when no rule of the tenant covers it. No caller in the app. */
export function restaurantMenuProductCopy(
  tenantName: string | null | undefined,
  storeId: number | null | undefined,
  product: MenuCopyProduct,
  { showPrices = true, currency = 'USD' }: MenuCopyOptions = {},
): MenuProductCopy | null {
  const menu = tenantMenuOf(tenantName, storeId);
  if (!menu) return null;

  const { id, menuNotePrice } = product;
  const categoryId = product.categoryId ?? product.categoryModel?.id;
  const isPineapple = menu.pineappleProductIds.includes(id);
  const isCombo = menu.aguaFrescaComboProductIds.includes(id);
  const inPlateCategory = categoryId !== undefined && menu.plateCategoryIds.includes(categoryId);
  // Pineapple and combo products are kept out even when they sit in a plate category, since the
  // noted branch is tried first and would take them.
  const isPlate = isPositiveId(id) && inPlateCategory && !isPineapple && !isCombo;
  const isPackage = id in menu.tacoPackageProductIds || (isPlate && categoryId === menu.packageCategoryId);

  const wording: Wording = {
    description: trimmedText(product.shortDescription),
    note: trimmedText(product.menuNote),
    notePrice: isFiniteNumber(menuNotePrice) && menuNotePrice > 0 ? menuNotePrice : null,
    showPrices,
    money: (amount) => formatCurrency(amount, currency),
  };
  if (isPlate || isPackage || menu.notedProductIds.includes(id)) {
    return notedCopy(wording, { isPackage, offersAguaFresca: id === menu.aguaFrescaAddOnProductId });
  }
  if (isPineapple) return pineappleCopy(wording);
  return isCombo ? comboCopy(wording, product) : null;
}
