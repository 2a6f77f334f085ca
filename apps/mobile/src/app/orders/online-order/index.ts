export type { OnlineOrderAdjustmentPanelProps } from './adjustment-flow';
export { fetchOnlineOrderState } from './online-calls';
export { OnlineOrderAdjustmentPanel } from './online-order-adjustment-panel';
export { isOnlineOrderManaged, onlinePaymentLabel, type OnlineOrderState, UNREAD_ONLINE_STATE } from './online-state';
