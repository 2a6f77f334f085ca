export { useConnectivity } from './use-connectivity';
