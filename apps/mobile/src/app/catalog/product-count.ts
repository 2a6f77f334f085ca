/**
 * Gives "1 product" for one, and the plural otherwise, as in "0 products".
 */
export const productCount = (count: number): string => `${count} ${count === 1 ? 'product' : 'products'}`;
