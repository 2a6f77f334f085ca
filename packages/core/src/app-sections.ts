export interface AppSection {
  readonly id: string;
  readonly title: string;
  readonly enabled: boolean;
  readonly note?: string;
}

export interface BusinessProfile {
  readonly businessCapabilities: {
    readonly tables: boolean;
    readonly kitchenRouting: boolean;
    readonly cannabisCompliance: boolean;
    readonly retailFastCheckout: boolean;
  };
}

/** Always all seven, in this order; a section that the business lacks is disabled. */
export function buildAppSections({ businessCapabilities: has }: BusinessProfile): AppSection[] {
  const tablesNote = has.tables ? { note: 'Restaurant priority feature.' } : {};
  return [
    { id: 'catalog', title: 'Catalog', enabled: true },
    { id: 'cart', title: 'Cart', enabled: true },
    { id: 'checkout', title: 'Checkout', enabled: true },
    { id: 'tables', title: 'Tables', enabled: has.tables, ...tablesNote },
    { id: 'kitchen', title: 'Kitchen Routing', enabled: has.kitchenRouting },
    { id: 'cannabis', title: 'Cannabis Compliance', enabled: has.cannabisCompliance },
    { id: 'retail', title: 'Retail Fast Checkout', enabled: has.retailFastCheckout },
  ];
}
