import { numberOr } from '@brivel/core/values';
import { plainDollars } from '@brivel/sale-rules';

/** "$1234.50", without grouping. What is no number reads as 0. */
export const dollarText = (dollars: number): string => plainDollars(numberOr(dollars, 0));

export const centsText = (cents: number): string => dollarText(cents / 100);
