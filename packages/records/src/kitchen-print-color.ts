export type KitchenPrintColorConfig = {
  version: 1;
  /** Off, kitchen tickets print in one colour. */
  enabled: boolean;
  redOrderType: boolean;
  redModifiers: boolean;
  /** "#" and six hexadecimal digits: the red of the HTML kitchen ticket. */
  redColor: string;
};
