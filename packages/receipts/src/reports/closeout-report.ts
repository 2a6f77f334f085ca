// No caller in the app.
// The service's closeout report. Amounts are dollars, times epoch milliseconds; any member may be missing or null.

type Sparse<Fields> = { readonly [Key in keyof Fields]?: Fields[Key] | null };
/**
 * Inside Sparse each of these numbers becomes optional and nullable, so a reader has to supply its
 * own zero.
 */
type Amounts<Name extends string> = Record<Name, number>;

/**
 * A readerCharged above zero adds two rows under the tender. For example, a total of 45 can stand
 * above 50 charged and 5 returned as cash change.
 */
export type CloseoutTender = Sparse<{ type: string } & Amounts<'count' | 'total' | 'readerCharged' | 'changeReturned'>>;
/**
 * When totalWithoutTips is missing, the closeout works it out as total less tips, and not below
 * zero.
 */
export type CloseoutCardTotal = Sparse<{ type: string } & Amounts<'count' | 'total' | 'tips' | 'totalWithoutTips'>>;
/**
 * The Z-out finds its two printed groups by the exact labels "Tax Exempt" and "Tax Standard". A
 * group with another label still counts in its totals.
 */
export type CloseoutTaxGroup = Sparse<{ label: string } & Amounts<'sales' | 'tax' | 'exciseTax'>>;

/**
 * Two pairs overlap. The closeout takes paymentsCharged before numberOfPayments, and amountCharged
 * before amountCollected.
 */
export type CloseoutEmployeeTotal = Sparse<
  { employeeName: string } & Amounts<
    | 'netSales'
    | 'cashTips'
    | 'nonCashTips'
    | 'taxes'
    | 'additionalCharges'
    | 'salesCount'
    | 'refundCount'
    | 'paymentsCharged'
    | 'numberOfPayments'
    | 'amountCharged'
    | 'amountCollected'
    | 'cashCharged'
    | 'cardCharged'
  >
>;

export type CloseoutDeletedOrder = Sparse<{
  orderId: number | string;
  deletedAmount: number | string;
  orderTakerName: string;
  deletedByUserName: string;
  deletedAt: number;
}>;

/**
 * The difference is printed as the service gives it and isn't worked out from the other amounts.
 * The two UTC members are epoch milliseconds.
 */
export type CloseoutReconciliation = Sparse<
  { timezone: string; localBusinessDate: string; stripeUtcStart: number; stripeUtcEnd: number; note: string } & Amounts<
    'brivelCardSales' | 'stripeGross' | 'stripeFees' | 'stripeNet' | 'stripeRefunds' | 'difference' | 'transactionCount'
  >
>;

export type CloseoutReport = Sparse<{
  business: Sparse<{ name: string; address: string; phone: string; currencyCode: string; businessType: string }>;
  range: Sparse<{
    from: number;
    /**
     * The Z-out takes its date from this end time and throws without a valid one.
     */
    to: number;
    timezone: string;
    /**
     * Picks the closeout's title, and "END_OF_DAY" also lets the cash rounding section print.
     */
    reportType: string;
    generatedAt: number;
    cashierId: number;
  }>;
  salesSummary: Sparse<
    Amounts<
      | 'grossSales'
      | 'discounts'
      | 'refunds'
      | 'netSales'
      | 'tax'
      | 'salesTaxRate'
      | 'exciseTax'
      | 'exciseTaxRate'
      | 'tips'
      | 'additionalCharges'
      | 'amountCollected'
      | 'orderCount'
    >
  >;
  tenderTotals: readonly CloseoutTender[];
  /**
   * The last three amounts, cashRemoved, openingFloat and closingCount, are read by the Z-out and
   * not by the closeout's own section.
   */
  cashDeposit: Sparse<
    Amounts<
      | 'cashSales'
      | 'cashRefunds'
      | 'cashAdded'
      | 'cashBack'
      | 'cashCollected'
      | 'tipsPayout'
      | 'expectedDeposit'
      | 'cashRemoved'
      | 'openingFloat'
      | 'closingCount'
    >
  >;
  cashRounding: Sparse<Amounts<'transactionCount' | 'netAmount'>>;
  cardTypeTotals: readonly CloseoutCardTotal[];
  stripeReconciliation: CloseoutReconciliation;
  batchTotals: readonly Sparse<{
    batchId: number | string;
    rows: readonly Sparse<{ type: string; count: number; total: number }>[];
  }>[];
  deletedOrders: readonly CloseoutDeletedOrder[];
  employeeTotals: readonly CloseoutEmployeeTotal[];
  dataNotes: readonly string[];
  employeeReceipt: Sparse<{
    /** "Z_OUT" asks for the boxed Z-out in place of the closeout. */
    style: string;
    employeeName: string;
    taxGroups: readonly CloseoutTaxGroup[];
    stationId: number | string;
    /**
     * Without this flag the Z-out treats the opening float as unknown, even when an amount is
     * present.
     */
    cashOpeningRecorded: boolean;
    cashCountRecorded: boolean;
  }>;
}>;

/** The service's configuration parameter that holds a store's `employeeReceipt.style`. */
export const EMPLOYEE_CLOSEOUT_RECEIPT_STYLE_PARAMETER = 'employeeCloseoutReceiptStyle';
