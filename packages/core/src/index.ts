export { createStore, type ReadableStore, type Store } from './store';
export { useStore } from './use-store';
