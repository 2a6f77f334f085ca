// Pure rules of a ticket: lines, totals, discounts, deals, coupons, order types.
export {};
