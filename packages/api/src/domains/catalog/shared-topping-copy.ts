// No caller in the app.
export interface SharedToppingCounts {
  readonly toppingCount: number;
  readonly groupName: string;
  readonly productCount: number;
  readonly selectedProductCount: number;
}

/** The texts of the dialog that asks which products get a topping added to a group that they share. */
export function sharedToppingAddCopy({
  toppingCount,
  groupName,
  productCount,
  selectedProductCount,
}: SharedToppingCounts) {
  const toppings = toppingCount === 1 ? 'this topping' : `these ${toppingCount} toppings`;
  const applyLabel = `Apply to ${selectedProductCount} Product${selectedProductCount === 1 ? '' : 's'}`;
  return {
    eyebrow: 'Shared topping group',
    title: 'Where should this topping appear?',
    body:
      `${groupName} is used by ${productCount} products. Choose which products should receive ${toppings}. ` +
      'Existing prices, defaults, measurements, and group order will stay unchanged.',
    selectionLabel: 'Affected products',
    selectAllLabel: 'Select all products',
    selectedSummary: `${selectedProductCount} of ${productCount} selected`,
    hint: 'On selected products, each new topping starts at price 0 and is not selected by default.',
    cancelLabel: 'Cancel',
    confirmLabel: selectedProductCount > 0 ? applyLabel : 'Keep Group Only',
  };
}

export function sharedToppingAddSuccessMessage(count: number): string {
  return count > 0
    ? `Toppings added to group and ${count} product${count === 1 ? '' : 's'}.`
    : 'Toppings added to group without changing existing products.';
}
