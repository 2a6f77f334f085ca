import { numberOr } from '@brivel/core/values';
import type { CartLineItem } from '@brivel/records';
import { roundLineCurrency, sumOf } from '../money';
import { newLineId, randomCharacters, type LineIdSource } from './line-id';

export interface BundleChild {
  productId: number;
  name: string;
  quantity?: number;
}

function unitsOf(quantity: number | undefined): number {
  return Math.max(1, numberOr(quantity, 1));
}

/** The bundle's price divided evenly over its units. */
export function bundlePerUnitPrice(bundlePrice: number, quantities: readonly (number | undefined)[]): number {
  const units = sumOf(quantities, unitsOf);
  return units > 0 ? roundLineCurrency(bundlePrice / units) : 0;
}

/** Each child's amount at the even price per unit. No caller in the app. */
export function allocateBundleUnitPrices(children: readonly { quantity: number }[], bundlePrice: number): number[] {
  const quantities = children.map((child) => child.quantity);
  const unitPrice = bundlePerUnitPrice(bundlePrice, quantities);
  return quantities.map((quantity) => unitPrice * unitsOf(quantity));
}

/**
 * A parent line and one line for each child. The price stands on the parent and again across the children, so total
 * only one of the two; the register's own bundle lines have a parent at 0 for that reason.
 * No caller in the app.
 */
export function buildBundleParentChildLines(
  bundleId: number,
  name: string,
  bundlePrice: number,
  children: readonly BundleChild[],
  ids?: LineIdSource,
): CartLineItem[] {
  const price = roundLineCurrency(bundlePrice);
  const parent: CartLineItem = {
    lineId: newLineId(`bundle_${bundleId}`, 5, ids),
    productId: bundleId,
    categoryId: 0,
    name,
    quantity: 1,
    unitPrice: price,
    bundleFixedPrice: price,
    lineType: 'bundle_parent',
    bundleId,
  };

  const quantities = children.map((child) => child.quantity);
  const unitPrice = bundlePerUnitPrice(bundlePrice, quantities);
  const childLines = children.map((child, index): CartLineItem => ({
    lineId: `${parent.lineId}_c${index}_${randomCharacters(3, ids)}`,
    productId: child.productId,
    categoryId: 0,
    name: child.name,
    quantity: unitsOf(child.quantity),
    unitPrice,
    allocatedUnitPrice: unitPrice,
    lineType: 'bundle_child',
    bundleId,
    parentLineId: parent.lineId,
  }));
  return [parent, ...childLines];
}
