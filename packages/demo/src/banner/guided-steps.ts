import type { DemoBusinessType } from '@brivel/core';

/** What a guided remote demo suggests, one step at a time. */
export const GUIDED_STEPS: Readonly<Record<DemoBusinessType, readonly string[]>> = {
  cannabis: [
    'Let the automatic RLD synchronization detect five new products.',
    'Review the five pending products and import them into the Brivel Cannabis catalog.',
    'Open a newly imported product in Product Details and add its missing price and required product information.',
    'Return to POS and add the product to the cart, then complete the requested cannabis compliance information.',
    'Select or create a guest and complete the simulated sale.',
    'Open RLD tools to inspect the inventory, validation, dispense, and void exchanges.',
  ],
  restaurant: [
    'Choose a category from the Brivel Restaurant menu and open a product.',
    'Complete required modifiers and add any optional toppings.',
    'Edit the cart, add notes, and choose the normal order type.',
    'Complete cash or simulated card checkout and open the receipt.',
  ],
};
