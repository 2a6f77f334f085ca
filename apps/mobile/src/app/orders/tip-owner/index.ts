export { ReassignTipOwnerModal } from './reassign-tip-owner-modal';
export type { ReassignTipOwnerModalProps } from './tip-owner-flow';
