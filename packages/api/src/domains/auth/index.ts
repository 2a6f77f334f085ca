export { tenantApprovalMessage } from './approval-message';
export { createAuthDomain } from './auth';
export type * from './auth.types';
