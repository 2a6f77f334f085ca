export { licenseText } from './licenses';
