// What differs for single tenants. Data only, so that pure rules may read it without loading the device.

/** A product whose rice and beans a guest may swap for fries. */
export interface SideSubstitutionProduct {
  readonly productId: number;
  readonly form: 'plate' | 'family';
  /** The modifier groups that the kitchen doesn't see once the swap is chosen. */
  readonly replacedSideGroupIds: readonly number[];
}

export interface KitchenModifierRules {
  readonly sideSubstitutionProducts: readonly SideSubstitutionProduct[];
  /** The modifier groups of a taco package's first to fourth agua fresca. */
  readonly aguaFrescaGroupIds: readonly [number, number, number, number];
}

/** An absent setting means the general behaviour. */
export interface TenantSettings {
  readonly kitchenModifierRules?: KitchenModifierRules;
  /** The platform fee, in basis points, on card payments of a restaurant without connected accounts. */
  readonly platformFeeBpsForQualifiedTenant?: number;
  /** Whether receipts assume connected accounts when the service doesn't say; they do unless this is false. */
  readonly connectedAccountReceiptDefault?: boolean;
}

const TAQUERIA_KITCHEN: KitchenModifierRules = {
  sideSubstitutionProducts: [
    { productId: 18981, form: 'plate', replacedSideGroupIds: [10287, 10288] },
    { productId: 1265, form: 'plate', replacedSideGroupIds: [10290, 10291] },
    { productId: 1268, form: 'plate', replacedSideGroupIds: [] },
    { productId: 1271, form: 'plate', replacedSideGroupIds: [10297, 10298] },
    { productId: 67842, form: 'plate', replacedSideGroupIds: [10308, 10309] },
    { productId: 100089, form: 'family', replacedSideGroupIds: [] },
  ],
  aguaFrescaGroupIds: [10534, 10535, 10536, 10537],
};

const SETTINGS_BY_SLUG = new Map<string, TenantSettings>([
  [
    'ravevurevovedo',
    {
      kitchenModifierRules: TAQUERIA_KITCHEN,
      platformFeeBpsForQualifiedTenant: 150,
      connectedAccountReceiptDefault: false,
    },
  ],
  // The register shapes the same menu under this longer name too, so the kitchen must read it the same way.
  ['ravevurevovedo_brivel', { kitchenModifierRules: TAQUERIA_KITCHEN }],
]);

/** The tenant's own settings; empty for a tenant that has none. */
export function tenantSettings(tenantSlug: string | null | undefined): TenantSettings {
  return SETTINGS_BY_SLUG.get((tenantSlug ?? '').trim().toLowerCase()) ?? {};
}
