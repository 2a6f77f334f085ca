export { prepareProcess } from './prepare-process';
export { SessionTree } from './session-tree';
export { useRootFlow } from './use-root-flow';
