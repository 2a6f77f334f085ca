/**
 * Holds the goods of the demo's two kinds of business as fixed tables, built once when the module
 * loads. Dishes come from `dish` and share their modifier groups; cannabis products come from
 * rows, whose position also gives them their barcode and package number. The register looks up
 * products and options by `id` to price a cart, and the manifest takes its items from the head of
 * the cannabis list.
 */
export interface DemoModifierGroup {
  readonly id: string;
  readonly name: string;
  readonly required: boolean;
  readonly multiple: boolean;
  readonly options: readonly { readonly id: string; readonly name: string; readonly price: number }[];
}

export interface DemoModelProduct {
  /**
   * Must be unique within its list, as the cart stores only this and the lookup takes the first
   * match.
   */
  readonly id: string;
  readonly name: string;
  readonly description: string;
  readonly category: string;
  readonly price: number;
  readonly inventory: number;
  /**
   * Left out altogether when there is nothing to choose.
   */
  readonly modifiers?: readonly DemoModifierGroup[];
}

export interface DemoModelCannabisProduct extends DemoModelProduct {
  readonly strain: string;
  readonly weight: string;
  readonly thcPercent: number;
  readonly cbdPercent: number;
  /**
   * The key by which a manifest's items are counted.
   */
  readonly barcode: string;
  readonly packageId: string;
}

/**
 * One object for several dishes, so a price changed here changes for all of them.
 */
const protein: DemoModifierGroup = {
  id: 'protein',
  name: 'Protein',
  required: true,
  multiple: false,
  options: [
    { id: 'asada', name: 'Asada', price: 0 },
    { id: 'pastor', name: 'Pastor', price: 0 },
    { id: 'birria', name: 'Birria', price: 1 },
  ],
};

/**
 * An option id must not occur in two groups of one dish: prices are looked up over all its groups
 * together, and the first match wins.
 */
const toppings: DemoModifierGroup = {
  id: 'toppings',
  name: 'Toppings',
  required: false,
  multiple: true,
  options: [
    { id: 'cilantro', name: 'Cilantro', price: 0 },
    { id: 'onion', name: 'Onion', price: 0 },
    { id: 'guac', name: 'Guacamole', price: 1.5 },
  ],
};

function dish(
  id: string,
  name: string,
  description: string,
  category: string,
  price: number,
  modifiers?: DemoModifierGroup[],
): DemoModelProduct {
  // Spreading `undefined` adds no key, so a dish without choices has no `modifiers` at all.
  return { id, name, description, category, price, inventory: 100, ...(modifiers && { modifiers }) };
}

export const restaurantProducts: readonly DemoModelProduct[] = [
  dish('street-tacos', 'Street Tacos', 'Three soft corn tortillas with the protein of your choice', 'Tacos', 10.99, [
    protein,
    toppings,
  ]),
  dish('crispy-tacos', 'Crispy Tacos', 'Griddled with cheese, served with broth', 'Tacos', 13.99, [toppings]),
  dish('house-burrito', 'House Burrito', 'Rice, beans and salsa in a flour tortilla', 'Burritos', 12.49, [
    protein,
    toppings,
  ]),
  dish('burrito-bowl', 'Burrito Bowl', 'The burrito without its tortilla', 'Burritos', 11.99, [protein, toppings]),
  dish('quesadilla', 'Quesadilla', 'Melted cheese in a toasted tortilla', 'Favorites', 9.49, [protein]),
  dish('nachos', 'Nachos', 'Chips under cheese, beans and jalapeños', 'Favorites', 10.49, [protein, toppings]),
  dish('street-corn', 'Street Corn', 'Grilled, with lime and cotija', 'Sides', 4.49),
  dish('chips-and-salsa', 'Chips and Salsa', 'Warm chips with roasted salsa', 'Sides', 3.99),
  dish('horchata', 'Horchata', 'Rice drink with cinnamon', 'Drinks', 3.49),
  dish('bottled-soda', 'Bottled Soda', 'Served cold', 'Drinks', 2.99),
];

/**
 * The columns are taken by position in the map below. Price, the two percentages and the inventory
 * are all numbers, so the type checker won't notice if two of them are swapped. `as const` keeps
 * each row a tuple, which gives every column its own type.
 */
const CANNABIS_ROWS = [
  ['demo-flower-1', 'Mesa Sunrise Flower', 'Flower', '3.5 g', 'Mesa Sunrise', 34, 24.6, 0.4, 18],
  ['demo-flower-2', 'Piñon Dusk Flower', 'Flower', '7 g', 'Piñon Dusk', 58, 27.1, 0.2, 11],
  ['demo-preroll', 'Trailhead Pre-Rolls', 'Pre-Rolls', '5 x 0.5 g', 'Hybrid', 28, 21.8, 0.3, 24],
  ['demo-gummies', 'Prickly Pear Gummies', 'Edibles', '10 x 10 mg', 'Sativa', 20, 0, 0, 32],
  ['demo-chocolate', 'Dark Chocolate Squares', 'Edibles', '10 x 10 mg', 'Indica', 22, 0, 0, 16],
  ['demo-live-resin', 'Arroyo Live Resin', 'Concentrates', '1 g', 'Sativa', 42, 71.4, 0.8, 9],
  ['demo-rosin', 'High Desert Rosin', 'Concentrates', '1 g', 'Indica', 55, 76.2, 0.5, 7],
  ['demo-vape', 'Juniper Vape Cartridge', 'Vapes', '1 g', 'Hybrid', 39, 82.3, 0.2, 21],
  ['demo-tincture', 'Balance Tincture', 'Tinctures', '30 ml', '1:1', 32, 2.5, 2.5, 13],
  ['demo-topical', 'Sage Relief Balm', 'Topicals', '50 g', 'CBD', 30, 0.2, 4.8, 10],
] as const;

/**
 * The first row gets `DEMO-BT-0001` and `DEMO-PKG-2026-1`. A row put in anywhere but at the end
 * renumbers those after it, and one among the first three also changes the manifest.
 */
export const cannabisProducts: readonly DemoModelCannabisProduct[] = CANNABIS_ROWS.map(
  ([id, name, category, weight, strain, price, thcPercent, cbdPercent, inventory], index) => ({
    id,
    name,
    description: `${weight} · ${strain}`,
    category,
    price,
    strain,
    weight,
    thcPercent,
    cbdPercent,
    inventory,
    barcode: `DEMO-BT-${String(index + 1).padStart(4, '0')}`,
    packageId: `DEMO-PKG-2026-${index + 1}`,
  }),
);
