export { SplitByAmountScreen } from './by-amount/split-by-amount-screen';
export { SplitByItemScreen } from './by-item/split-by-item-screen';
