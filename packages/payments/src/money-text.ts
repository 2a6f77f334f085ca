import { numberOr } from '@brivel/core/values';

/** "$1234.50", without grouping. What is no number reads as 0. */
export const dollarText = (dollars: number): string => `$${numberOr(dollars, 0).toFixed(2)}`;

export const centsText = (cents: number): string => dollarText(cents / 100);
