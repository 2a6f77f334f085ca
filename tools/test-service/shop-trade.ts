import { COUNTER_ORDER_TYPES, type DemoTrade, type ProductRow, seedPlainCatalog } from '@brivel/demo';

const CATEGORY_NAMES = ['Kitchen', 'Home', 'Clothing', 'Cards and Gifts'];

const SIZE = { name: 'Size', options: ['Small', 'Medium', 'Large'] };

/** The register finds a shop's product by its name and description only, so the barcode stands in there. */
const ROWS: readonly (ProductRow & { readonly barcode: string })[] = [
  { categoryId: 1, price: 18, barcode: '2000000000015', name: 'Stoneware Mug', description: 'Holds 350 ml.' },
  { categoryId: 1, price: 24.5, barcode: '2000000000022', name: 'Olive Wood Board', description: 'Oiled by hand.' },
  { categoryId: 1, price: 9.95, barcode: '2000000000039', name: 'Linen Tea Towel', description: 'Washes at 60 °C.' },
  { categoryId: 1, price: 64, barcode: '2000000000046', name: 'Enamel Casserole', description: 'With its lid.' },
  { categoryId: 2, price: 21, barcode: '2000000000053', name: 'Beeswax Candle', description: 'Burns for 40 hours.' },
  { categoryId: 2, price: 129, barcode: '2000000000060', name: 'Wool Blanket', description: 'Woven in one piece.' },
  { categoryId: 2, price: 34.99, barcode: '2000000000077', name: 'Oak Picture Frame', description: 'For 20 x 30 cm.' },
  {
    categoryId: 3,
    price: 28,
    barcode: '2000000000084',
    name: 'Printed T-Shirt',
    description: 'Heavy cotton.',
    choice: SIZE,
  },
  { categoryId: 3, price: 16.5, barcode: '2000000000091', name: 'Merino Socks', description: 'A pair.', choice: SIZE },
  { categoryId: 3, price: 12, barcode: '2000000000107', name: 'Canvas Tote Bag', description: 'Carries 10 kg.' },
  { categoryId: 4, price: 4.5, barcode: '2000000000114', name: 'Greeting Card', description: 'With an envelope.' },
  { categoryId: 4, price: 0.99, barcode: '2000000000121', name: 'Postcard', description: 'A view of the town.' },
  { categoryId: 4, price: 5.25, barcode: '2000000000138', name: 'Gift Wrapping', description: 'Paper and ribbon.' },
];

/** A gift shop. The demo has no business of this kind. */
export const SHOP_TRADE: DemoTrade = {
  orderTypes: COUNTER_ORDER_TYPES,
  seedCatalog: (seededAt) =>
    seedPlainCatalog(
      CATEGORY_NAMES,
      ROWS.map(({ barcode, ...row }) => ({ ...row, description: `${row.description} ${barcode}` })),
      seededAt,
    ),
};
