export {
  asksForContact,
  type CardReaderFlow,
  type CardReaderState,
  createCardReaderFlow,
  MINIMUM_CARD_CHARGE_CENTS,
} from './card-reader-flow';
export { refuseIfOrderChanged } from './last-look';
export { createManualCardFlow, type ManualCardInputs, type ManualCardState } from './manual-card-flow';
export type { ApprovedReaderPayment, CardReaderInputs, CardReaderPhase } from './reader-payment.types';
export { takenPayment } from './taken-payment';
