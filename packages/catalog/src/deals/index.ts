export { mapBundleDetail } from './deal-records';
