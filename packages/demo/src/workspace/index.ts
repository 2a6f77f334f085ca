export { handleLocalDemoWorkspace } from './backend';
export { COUNTER_ORDER_TYPES } from './order-types';
export { isLocalDemoPin, LOCAL_DEMO_PIN, LOCAL_DEMO_STAFF_PIN } from './pins';
