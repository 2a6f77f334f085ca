export const itemWord = (count: number): string => (count === 1 ? 'item' : 'items');

export const itemCountText = (count: number): string => `${count} ${itemWord(count)}`;
