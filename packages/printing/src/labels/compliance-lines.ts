/**
 * Keeps the legal wording apart from the layouts, as plain rows of text with the space each one
 * needs. The row counts come to 18 over the whole list, and the fixed layouts depend on them, so a
 * longer text may need a higher count as well as new words.
 */
export interface ComplianceLine {
  /**
   * The compliance label test searches the printed texts, joined by spaces, for this exact string,
   * so a layout may break it between words but not reword it.
   */
  readonly text: string;
  /** The rows that the fixed layouts reserve for it. */
  readonly lines: number;
  readonly emphasis: boolean;
}

/** The warnings that the state requires on every cannabis label, word for word and in this order. */
export const CANNABIS_COMPLIANCE_LINES: readonly ComplianceLine[] = [
  { text: 'Not FDA Approved', lines: 1, emphasis: true },
  {
    text: 'This product is not approved by the FDA to treat, cure, or prevent any disease.',
    lines: 2,
    emphasis: false,
  },
  { text: 'FDA has not evaluated this product for safety, effectiveness, and quality.', lines: 2, emphasis: false },
  { text: 'There may be long term adverse health effects from consumption of cannabis.', lines: 2, emphasis: false },
  { text: 'WARNING: For use only by adults 21 and older.', lines: 1, emphasis: true },
  { text: 'Keep out of reach of children.', lines: 1, emphasis: true },
  {
    text: 'Do not drive a motor vehicle or operate machinery while under the influence of cannabis.',
    lines: 2,
    emphasis: false,
  },
  {
    text: 'BE CAUTIOUS. Cannabinoid edibles can take up to 2 hours or more to take effect.',
    lines: 2,
    emphasis: false,
  },
  { text: 'Contain no known allergens.', lines: 1, emphasis: false },
  { text: 'Product intended for inhalation.', lines: 1, emphasis: false },
  { text: 'There are no pharmacologically active ingredients.', lines: 1, emphasis: false },
  { text: 'NM Poison & Drug Info Center Phone Number: (800) 222-1222.', lines: 2, emphasis: true },
];
