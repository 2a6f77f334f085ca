/** How a business uses its one kind of label stock. */
export type LabelStockProfile = {
  /** Absent means landscape. */
  orientation?: 'portrait' | 'landscape';
  /** The stock has preprinted artwork at `corner`. */
  enabled: boolean;
  corner: 'top-left' | 'top-right' | 'bottom-left' | 'bottom-right';
  clearanceInches: 0.5 | 0.75 | 1 | 1.25;
  branding?: 'corbelle-elm-cove' | 'elk-tarn';
  universalSymbol: 'off' | 'bottom-left' | 'bottom-right';
  /** Absent means automatic. */
  printerDpi?: 203 | 300;
};

/** What the cashier chose for one cannabis label. */
export type CannabisLabelPrintSettings = {
  labelPrintType?: string;
  labelTextSize?: string;
  /** Grams. */
  weight?: string;
  manufacturer?: string;
};
