export interface DiscountTaxRates {
  readonly salesRate: number;
  readonly exciseRate: number;
}

export interface DiscountTaxTerms extends DiscountTaxRates {
  readonly taxIncluded: boolean;
  readonly taxExempt: boolean;
  readonly medicalGuest: boolean;
  readonly cannabis: boolean;
}

/** The rates at which a saved order is taxed again after a discount. An exemption doesn't lift the excise tax. */
export function savedOrderDiscountTaxRates(terms: DiscountTaxTerms): DiscountTaxRates {
  const untaxed = terms.taxIncluded || terms.medicalGuest;
  return {
    salesRate: untaxed || terms.taxExempt ? 0 : terms.salesRate,
    exciseRate: untaxed || !terms.cannabis ? 0 : terms.exciseRate,
  };
}
