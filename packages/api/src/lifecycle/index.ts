export { clientLifecycle } from './client-lifecycle';
export { createLifecycleReporter, lifecycleId, type ClientLifecycleEvent } from './lifecycle-reporter';
export { mobileOsMetadata } from './os-metadata';
