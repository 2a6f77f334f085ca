export { tenantApprovalMessage } from './approval-message';
export { type AuthDomain, createAuthDomain } from './auth';
export type * from './auth.types';
