export type { RefundModalProps } from './refund-flow';
export { maxRefundable, maxTipRefundable, roundMoney, validateRefundInput } from './refund-limits';
export { RefundModal } from './refund-modal';
export { RLD_REFUND_EXPLANATION, rldRefundNotice } from './rld-refund-notice';
