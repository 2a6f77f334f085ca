export { hasEmployeeEmail, hasEmployeeMobile } from './staff';
export { createWorkspaceDomain, type WorkspaceDomain } from './workspace';
export type * from './workspace.types';
