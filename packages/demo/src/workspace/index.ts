export { handleLocalDemoWorkspace } from './backend';
export { isLocalDemoPin, LOCAL_DEMO_PIN, LOCAL_DEMO_STAFF_PIN } from './pins';
