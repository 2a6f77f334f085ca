export { type CardReaderCheckoutResult, type OrderCreationOptions, ordersRepository } from './orders-repository';
export {
  type ManualCardRequest,
  paymentRepository,
  type RecognitionRequest,
  type TerminalSecretRequest,
} from './payment-repository';
export { splitRepository } from './split-repository';
export { hasTicketOrder } from './ticket-order';
