export * from './probe';
export * from './probe-target';
export * from './queue-report';
export * from './queued-job-retry';
export * from './status-tone';
