export * from './probe';
export * from './probe-target';
export * from './queued-job-retry';
export * from './status-tone';
